import type {
  AppUpdateEvent,
  AppUpdateState,
  DownloadProgress,
  InstallState,
  Retryability,
  UpdateErrorCode,
  UpdateErrorContext,
  UpdaterConfig,
} from "@zorvy/updater";
import { logUpdateEvent, wrapUpdateError } from "@zorvy/updater";
import type { Result } from "@zorvy/utils";
import type { UpdateAdapters } from "../UpdateAdapters.ts";

/** The context of the steps of an update. A step that fails throws an `UpdateError`. */
export interface UpdateStepContext {
  readonly adapters: UpdateAdapters;
  readonly updater: UpdaterConfig;
  /** The stored state of the installation. */
  readonly installState: InstallState;
  transition(event: AppUpdateEvent): AppUpdateState;
  /** Keeps a stored state as the current one. */
  keep(state: InstallState): Promise<void>;
  showProgress(progress: DownloadProgress | null): void;
}

type CodedError = Error & { code: string; retryability?: Retryability };

interface FailureReport {
  /** The code to report for a failure of a lower layer. If it is missing, the failure is thrown unchanged. */
  as?: UpdateErrorCode;
  context?: UpdateErrorContext;
  /** The event to log the failure with, and its fields. */
  event?: string;
  outcome?: string;
  fields?: Record<string, unknown>;
}

/** Returns the value of a step. A failure is logged and thrown. */
export async function logAndUnwrap<T>(
  step: Result<T, CodedError> | Promise<Result<T, CodedError>>,
  { as, context, event, outcome = "failed", fields }: FailureReport = {},
): Promise<T> {
  const result = await step;
  if (result.ok) return result.payload;
  const { error } = result;
  if (event) logUpdateEvent(event, { ...fields, outcome, code: error.code }, "warn", error);
  throw as ? wrapUpdateError(as, error, context) : error;
}
