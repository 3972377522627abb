import { basename } from "node:path";
import { type DialogEntry, VError } from "@zorvy/utils";
import type { FileErrorCode } from "./FileErrorCode.ts";
import type { FileErrorContext } from "./FileErrorContext.ts";
import { fileErrorCause, fileErrorEntry } from "./fileErrorEntries.ts";

const RETRYABLE: ReadonlySet<FileErrorCode> = new Set(["READ_ERROR", "WRITE_ERROR", "TIMEOUT", "FILE_IS_LOCKED"]);

/** A failed file operation. Its code decides what callers do, and its message is what the user reads. */
export class FileOperationError extends VError {
  override name = "FileOperationError";
  declare readonly additional: { code: FileErrorCode; context: FileErrorContext };

  constructor(code: FileErrorCode, context: FileErrorContext = {}, cause?: Error) {
    const { title, description } = fileErrorEntry(code, context);
    super(`${title}: ${description}`, { additional: { code, context }, ...(cause && { cause }) });
  }

  get code(): FileErrorCode {
    return this.additional.code;
  }

  get context(): FileErrorContext {
    return this.additional.context;
  }

  /** Whether another attempt may succeed. */
  isRetryable(): boolean {
    return RETRYABLE.has(this.code);
  }

  /**
   * Whether the contents are unusable for good. A disk that fails to read reports a corrupt file too, but with a code.
   */
  isDamage(): boolean {
    return this.code === "FILE_CORRUPTED" && !this.context.systemErrorCode;
  }

  /** The error as plain data, for a log that takes no objects. */
  getLogDetails(): { code: FileErrorCode; context: FileErrorContext; originalError?: Error } {
    const { code, context, cause } = this;
    if (!(cause instanceof Error)) return { code, context };
    const { name, message, stack } = cause;
    return { code, context, originalError: { name, message, ...(stack && { stack }) } };
  }

  /** The message in the form that `ZorvyDialog` shows. */
  getErrorEntry(): DialogEntry {
    const { path } = this.context;
    return { ...fileErrorEntry(this.code, this.context), ...(path && { fileName: basename(path) }) };
  }

  /** Why it failed, in a sentence for the user. */
  getCause(): string {
    return fileErrorCause(this.code, this.context);
  }

  /** Returns this error with more context. New fields replace old ones whole, `metadata` too. */
  withContext(extra: FileErrorContext): FileOperationError {
    return new FileOperationError(this.code, { ...this.context, ...extra }, this.cause as Error | undefined);
  }
}
