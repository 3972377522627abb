import type { RetryConfig } from "@zorvy/files";
import { logger } from "@zorvy/signals";

/** The usual retries, each with a line in the log. */
export function loggedRetries(operation: string, path: string): Partial<RetryConfig> {
  return {
    onRetry: (retry, error, delay) =>
      logger.warn(`${operation} retry attempt ${retry}`, "desktop", { error, additional: { delay, path } }),
  };
}
