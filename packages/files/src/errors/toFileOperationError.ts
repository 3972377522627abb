/*
 * Turns whatever a failed file operation threw into a `FileOperationError`, so that callers deal
 * with one kind of error. A value with a system code is classed by that code, and the operation in
 * the context decides where the code alone says too little. Other values are classed by the
 * operation alone. The context passes into the new error in both cases.
 */
import { isCodedError } from "@zorvy/utils";
import type { FileErrorCode } from "./FileErrorCode.ts";
import { type FileErrorContext, isReadLike, isWriteLike } from "./FileErrorContext.ts";
import { FileOperationError } from "./FileOperationError.ts";

/** The error codes for system errors that mean the same in all operations. */
const SYSTEM_CODES: Readonly<Record<string, FileErrorCode>> = {
  ENOENT: "FILE_NOT_FOUND",
  EEXIST: "FILE_ALREADY_EXISTS",
  EISDIR: "FILE_IS_DIRECTORY",
  EBUSY: "FILE_IS_LOCKED",
  ETXTBSY: "FILE_IS_LOCKED",
  ENOSPC: "DISK_FULL",
  EDQUOT: "DISK_QUOTA_EXCEEDED",
  ENAMETOOLONG: "PATH_TOO_LONG",
  ENOTEMPTY: "INVALID_PATH",
  ENOTDIR: "INVALID_PATH",
  EROFS: "PERMISSION_DENIED_WRITE",
  EFBIG: "FILE_TOO_LARGE",
  ENOMEM: "OUT_OF_MEMORY",
  EMFILE: "TOO_MANY_OPEN_FILES",
  ENFILE: "TOO_MANY_OPEN_FILES",
  ETIMEDOUT: "TIMEOUT",
  // The server of a network drive, or the program that connects it, has stopped.
  ENOTCONN: "OPERATION_TIMEOUT",
  EHOSTDOWN: "OPERATION_TIMEOUT",
  EHOSTUNREACH: "OPERATION_TIMEOUT",
  ENXIO: "SYSTEM_ERROR",
  ENODEV: "SYSTEM_ERROR",
  ESTALE: "SYSTEM_ERROR",
  ELOOP: "SYSTEM_ERROR",
};

/** Converts the error of a file operation. Returns a `FileOperationError` unchanged. */
export function toFileOperationError(value: unknown, context: FileErrorContext = {}): FileOperationError {
  if (value instanceof FileOperationError) return value;
  if (!isCodedError(value)) {
    return new FileOperationError(codeWithoutSystemCode(context), context, value instanceof Error ? value : undefined);
  }
  const systemErrorCode = String(value.code);
  const code = mapSystemCode(systemErrorCode, context);
  // Tells a disk that filled up during a write from one that `atomicWrite` found too full
  // beforehand, which it marks `pre-check`. The new entry comes last, so it replaces a `detection`
  // that the context already has.
  const metadata =
    code === "DISK_FULL" && isWriteLike(context.operation)
      ? { ...context.metadata, detection: "post-write" }
      : context.metadata;
  // The caller's path takes precedence over the one in the system error. It follows `...context`
  // below, so that an undefined path there can't hide the path found here.
  const path = context.path ?? (value as NodeJS.ErrnoException).path;
  return new FileOperationError(code, { ...context, path, metadata, systemErrorCode }, value);
}

/**
 * `EACCES`, `EPERM` and `EIO` are missing from `SYSTEM_CODES` because their result depends on the
 * operation. A code found in neither place becomes `UNKNOWN`.
 */
function mapSystemCode(systemCode: string, { operation }: FileErrorContext): FileErrorCode {
  if (systemCode === "EACCES" || systemCode === "EPERM") {
    return isReadLike(operation) ? "PERMISSION_DENIED_READ" : "PERMISSION_DENIED_WRITE";
  }
  if (systemCode === "EIO") return operation === "read" ? "FILE_CORRUPTED" : "WRITE_ERROR";
  return SYSTEM_CODES[systemCode] ?? "UNKNOWN";
}

function codeWithoutSystemCode({ operation }: FileErrorContext): FileErrorCode {
  if (isReadLike(operation)) return "READ_ERROR";
  return isWriteLike(operation) ? "WRITE_ERROR" : "UNKNOWN";
}
