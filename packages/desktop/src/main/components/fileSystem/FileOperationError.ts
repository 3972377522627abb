import { VError } from "@zorvy/utils";
import type { DialogEntry } from "../dialog/DialogEntry.ts";
import type { FileErrorCode } from "./FileErrorCode.ts";
import type { FileErrorContext } from "./FileErrorContext.ts";
import { fileErrorEntry } from "./fileErrorEntries.ts";

const RETRYABLE: ReadonlySet<FileErrorCode> = new Set(["READ_ERROR", "WRITE_ERROR", "TIMEOUT", "FILE_IS_LOCKED"]);

/** A failed file operation. Its code decides what callers do, and its message is what the user reads. */
export class FileOperationError extends VError {
  override name = "FileOperationError";
  readonly code: FileErrorCode;
  readonly context: FileErrorContext;
  readonly originalError: Error | undefined;

  constructor(code: FileErrorCode, context: FileErrorContext = {}, originalError?: Error) {
    const { title, description } = fileErrorEntry(code, context.operation);
    super(`${title}: ${description}`, { cause: originalError, additional: { code, context, originalError } });
    this.code = code;
    this.context = context;
    this.originalError = originalError;
  }

  /** Whether another attempt may succeed. */
  isRetryable(): boolean {
    return RETRYABLE.has(this.code);
  }

  /** The message in the form that `ZorvyDialog` shows. */
  getErrorEntry(): DialogEntry {
    return fileErrorEntry(this.code, this.context.operation);
  }

  /** The same error with more context. New fields replace old ones whole, `metadata` too. */
  withContext(extra: FileErrorContext): FileOperationError {
    return new FileOperationError(this.code, { ...this.context, ...extra }, this.originalError);
  }
}
