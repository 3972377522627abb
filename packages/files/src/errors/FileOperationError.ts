import { basename } from "node:path";
import { type DialogEntry, VError } from "@zorvy/utils";
import type { FileErrorCode } from "./FileErrorCode.ts";
import type { FileErrorContext } from "./FileErrorContext.ts";
import { fileErrorCause, fileErrorEntry } from "./fileErrorEntries.ts";

const RETRYABLE: ReadonlySet<FileErrorCode> = new Set(["READ_ERROR", "WRITE_ERROR", "TIMEOUT", "FILE_IS_LOCKED"]);

/** A failed file operation. Callers decide by its code; its message is for the user. */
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
   * Whether the contents are permanently unusable. A disk that fails to read also reports a corrupt file, but with a
   * system error code.
   */
  isDamage(): boolean {
    return this.code === "FILE_CORRUPTED" && !this.context.systemErrorCode;
  }

  /** Returns the error as plain data for the log. */
  getLogDetails(): { code: FileErrorCode; context: FileErrorContext; originalError?: Error } {
    const { code, context, cause } = this;
    if (!(cause instanceof Error)) return { code, context };
    const { name, message, stack } = cause;
    return { code, context, originalError: { name, message, ...(stack && { stack }) } };
  }

  /** Returns the message in the form for `ZorvyDialog`. */
  getErrorEntry(): DialogEntry {
    const { path } = this.context;
    return { ...fileErrorEntry(this.code, this.context), ...(path && { fileName: basename(path) }) };
  }

  /** Returns the reason of the failure as a sentence for the user. */
  getCause(): string {
    return fileErrorCause(this.code, this.context);
  }

  /**
   * Returns this error with additional context. New fields replace old ones, including `metadata`, which isn't merged.
   */
  withContext(extra: FileErrorContext): FileOperationError {
    return new FileOperationError(this.code, { ...this.context, ...extra }, this.cause as Error | undefined);
  }
}
