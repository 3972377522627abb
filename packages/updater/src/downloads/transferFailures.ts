import { hasErrorCode, VError } from "@zorvy/utils";
import {
  createUpdateError,
  UpdateError,
  type UpdateErrorCode,
  type UpdateErrorContext,
} from "../errors/UpdateError.ts";
import { TransferError } from "./TransferError.ts";

const RETRYABLE_STATUSES = [408, 425, 429, 500, 502, 503, 504];

/** Why another attempt may succeed, or nothing when it won't. */
export function whyRetry(error: unknown): "network" | "timeout" | "integrity" | "httpStatus" | undefined {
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
 * Tells under a code why a transfer has failed. `signal` is that of the whole transfer, which may have ended it. Only
 * an answer from where none may come is there to stay.
 */
export function toTransferUpdateError(code: UpdateErrorCode, error: unknown, signal: AbortSignal): UpdateError {
  if (error instanceof TransferError) {
    const isLasting = error.failure.failureKind === "redirectPolicy";
    return new UpdateError(code, error.failure as UpdateErrorContext, error, isLasting ? "terminal" : undefined);
  }
  return findFullDisk(error) ?? createUpdateError(code, { failureKind: failureKindOf(error, signal) }, error);
}

/** A full disk, however deep it lies beneath other failures. */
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
