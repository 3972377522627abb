import { VError } from "@zorvy/utils";

export type Retryability = "retryable" | "terminal";

/** Short values that help to diagnose a failure. They are part of the log, the stored state and support reports. */
export type UpdateErrorContext = Readonly<Record<string, string | number | boolean | null>>;

/** All failures that the updater reports: the phase in which each occurs, and whether retrying can help. */
const CODES = {
  NOT_CONFIGURED: ["INITIALIZE", "terminal"],
  STATE_UNAVAILABLE: ["INITIALIZE", "retryable"],
  OPERATION_REQUEST_UNAVAILABLE: ["INITIALIZE", "retryable"],
  OPERATION_REQUEST_REJECTED: ["INITIALIZE", "terminal"],
  OPERATION_RESULT_UNAVAILABLE: ["INITIALIZE", "retryable"],
  OPERATION_RESULT_REJECTED: ["INITIALIZE", "terminal"],
  COORDINATOR_INSPECTION_UNAVAILABLE: ["INITIALIZE", "retryable"],
  COORDINATOR_INSPECTION_REJECTED: ["INITIALIZE", "terminal"],
  COORDINATOR_RESUME_FAILED: ["INITIALIZE", "retryable"],
  CACHE_REVALIDATION_FAILED: ["INITIALIZE", "terminal"],
  CHECK_IN_PROGRESS: ["CHECK", "retryable"],
  CHANNEL_NOT_ALLOWED: ["CHECK", "terminal"],
  SYSTEM_TARGET_UNAVAILABLE: ["CHECK", "terminal"],
  CHANNEL_METADATA_UNAVAILABLE: ["CHECK", "retryable"],
  CHANNEL_MANIFEST_REJECTED: ["CHECK", "terminal"],
  ANTI_REPLAY_REJECTED: ["CHECK", "terminal"],
  RELEASE_METADATA_UNAVAILABLE: ["CHECK", "retryable"],
  RELEASE_MANIFEST_REJECTED: ["CHECK", "terminal"],
  UPDATE_VERSION_REJECTED: ["CHECK", "terminal"],
  CANDIDATE_INVALID: ["CHECK", "terminal"],
  CANDIDATE_STATE_FAILED: ["CHECK", "terminal"],
  TARGET_DOWNLOAD_FAILED: ["DOWNLOAD", "retryable"],
  ROLLBACK_UNAVAILABLE: ["DOWNLOAD", "retryable"],
  INSUFFICIENT_DISK_SPACE: ["DOWNLOAD", "retryable"],
  ROLLBACK_MANIFEST_REJECTED: ["DOWNLOAD", "terminal"],
  TARGET_BYTES_INVALID: ["VERIFY", "terminal"],
  ROLLBACK_BYTES_INVALID: ["VERIFY", "terminal"],
  CACHE_ADAPTER_INVALID: ["DOWNLOAD", "terminal"],
  CACHE_IO_FAILED: ["DOWNLOAD", "retryable"],
  READY_STATE_FAILED: ["VERIFY", "terminal"],
  DOCUMENT_CLOSE_FAILED: ["PREPARE_TO_QUIT", "retryable"],
  HANDOFF_STATE_FAILED: ["PREPARE_TO_QUIT", "retryable"],
  COORDINATOR_LAUNCH_FAILED: ["PREPARE_TO_QUIT", "retryable"],
  HEALTH_ACKNOWLEDGEMENT_FAILED: ["HEALTH_CHECK", "retryable"],
  HEALTH_OPERATION_MISMATCH: ["HEALTH_CHECK", "terminal"],
  COMMIT_STATE_FAILED: ["COMMIT", "retryable"],
  INVALID_TRANSITION: ["INTERNAL", "terminal"],
  UNEXPECTED_FAILURE: ["INTERNAL", "terminal"],
} as const satisfies Record<string, readonly [phase: string, retryability: Retryability]>;

export type UpdateErrorCode = keyof typeof CODES;
export type UpdatePhase = (typeof CODES)[UpdateErrorCode][0];

/** Failures to read or write the stored state are always retryable, whatever the code of the wrapping error. */
const STORAGE_CODES = ["STORAGE_READ_FAILED", "STORAGE_WRITE_FAILED"];

export class UpdateError extends VError {
  override name = "UpdateError";
  readonly phase: UpdatePhase;

  /** Use `createUpdateError` or `wrapUpdateError`, unless the failure needs another `retryability` than its code. */
  constructor(
    readonly code: UpdateErrorCode,
    readonly context: UpdateErrorContext = {},
    cause?: unknown,
    readonly retryability: Retryability = CODES[code][1],
  ) {
    const phase = CODES[code][0];
    super(`Updater failed: ${code}`, { cause, additional: { code, phase, retryability, context } });
    this.phase = phase;
  }
}

export function createUpdateError(code: UpdateErrorCode, context?: UpdateErrorContext, cause?: unknown): UpdateError {
  return new UpdateError(code, context, cause);
}

/** Wraps a lower-level failure in an error with this code. Keeps its retryability. */
export function wrapUpdateError(
  code: UpdateErrorCode,
  cause: Error & { code: string; retryability?: Retryability },
  context: UpdateErrorContext = {},
): UpdateError {
  const retryability = cause.retryability ?? (STORAGE_CODES.includes(cause.code) ? "retryable" : undefined);
  return new UpdateError(code, { ...context, causeCode: cause.code }, cause, retryability);
}

/** Converts a thrown value to an error that can be the cause of another one. */
export function toUpdateCause(value: unknown): Error {
  return value instanceof Error ? value : VError.from(value, "Updater effect rejected with a non-Error value");
}
