import type { RetryConfig } from "@zorvy/files";
import { logger } from "@zorvy/signals";

/** Returns the default retry settings, with a log line for each retry. */
export function loggedRetries(operation: string, path: string): Partial<RetryConfig> {
  return {
    onRetry: (retry, error, delay) =>
      logger.warn(`${operation} retry attempt ${retry}`, "desktop", { error, additional: { delay, path } }),
  };
}
