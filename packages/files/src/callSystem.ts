import { err, ok } from "@zorvy/utils";
import type { FileErrorContext } from "./errors/FileErrorContext.ts";
import { toFileOperationError } from "./errors/toFileOperationError.ts";
import { type Attempt, type FileResult, type RetryConfig, withRetry } from "./withRetry.ts";

/**
 * Runs system calls for a file and returns their errors. Retries temporary failures, and times out if a call doesn't
 * return, such as for an unreachable network drive. The thread of such a call stays blocked.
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
