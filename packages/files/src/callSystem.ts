import { err, ok } from "@zorvy/utils";
import type { FileErrorContext } from "./errors/FileErrorContext.ts";
import { toFileOperationError } from "./errors/toFileOperationError.ts";
import { type Attempt, type FileResult, type RetryConfig, withRetry } from "./withRetry.ts";

/**
 * Makes system calls for a file and returns what they throw. They are made again where that may help, and given up when
 * they don't come back, as with a network drive that is out of reach: their threads are lost then.
 */
export async function callSystem<T>(
  context: FileErrorContext,
  calls: (attempt: Attempt) => Promise<T>,
  retry?: Partial<RetryConfig>,
): Promise<FileResult<T>> {
  const called = await withRetry<T>(async (attempt) => {
    try {
      return ok(await calls(attempt));
    } catch (error) {
      return err(toFileOperationError(error, context));
    }
  }, retry);
  const isGivenUp = !called.ok && called.error.code === "OPERATION_TIMEOUT";
  return isGivenUp ? err(called.error.withContext(context)) : called;
}
