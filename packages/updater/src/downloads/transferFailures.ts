import { hasErrorCode, VError } from "@zorvy/utils";
import {
  createUpdateError,
  UpdateError,
  type UpdateErrorCode,
  type UpdateErrorContext,
} from "../errors/UpdateError.ts";
import { TransferError } from "./TransferError.ts";

const RETRYABLE_STATUSES = [408, 425, 429, 500, 502, 503, 504];

/** Returns why another attempt may succeed, or `undefined` if it can't. */
export function retryReasonOf(error: unknown): "network" | "timeout" | "integrity" | "httpStatus" | undefined {
  if (error instanceof TransferError) {
    const { failure } = error;
    if (failure.failureKind === "network" || failure.failureKind === "integrity") return failure.failureKind;
    const isPassing = failure.failureKind === "httpStatus" && RETRYABLE_STATUSES.includes(failure.httpStatus);
    return isPassing ? "httpStatus" : undefined;
  }
  if (error instanceof TypeError) return "network";
  return isNamed(error, "TimeoutError") ? "timeout" : undefined;
}

/**
 * Converts the failure of a transfer to an `UpdateError` with this code. `signal` is that of the whole transfer and may
 * have aborted it. Only forbidden redirects are permanent failures.
 */
export function toTransferUpdateError(code: UpdateErrorCode, error: unknown, signal: AbortSignal): UpdateError {
  if (error instanceof TransferError) {
    const isLasting = error.failure.failureKind === "redirectPolicy";
    return new UpdateError(code, error.failure as UpdateErrorContext, error, isLasting ? "terminal" : undefined);
  }
  return findFullDisk(error) ?? createUpdateError(code, { failureKind: failureKindOf(error, signal) }, error);
}

/** Returns an error if a full disk is among the nested causes of a failure. */
export function findFullDisk(error: unknown): UpdateError | undefined {
  const osCode = ["ENOSPC", "EDQUOT"].find((code) => causesOf(error).some((cause) => hasErrorCode(cause, code)));
  if (!osCode) return;
  const context = { failureKind: "diskSpace", volume: "cache", source: "os", osCode };
  return createUpdateError("INSUFFICIENT_DISK_SPACE", context, error);
}

function failureKindOf(error: unknown, signal: AbortSignal): string {
  const reason = signal.aborted ? signal.reason : error;
  if (isNamed(reason, "TimeoutError")) return "timeout";
  if (signal.aborted || isNamed(reason, "AbortError")) return "cancelled";
  return error instanceof VError ? "cache" : "network";
}

function causesOf(error: unknown): unknown[] {
  const causes = new Set<unknown>();
  for (let cause = error; cause instanceof Error && !causes.has(cause); cause = cause.cause) causes.add(cause);
  return [...causes];
}

function isNamed(error: unknown, name: string): boolean {
  return error instanceof Error && error.name === name;
}
