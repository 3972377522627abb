import { event } from "@zorvy/signals";
import { err, type Result, sleep, startTimer, withResolvers } from "@zorvy/utils";
import { FileOperationError } from "./errors/FileOperationError.ts";

export interface RetryConfig {
  /** Number of further attempts after the first. */
  maxRetries: number;
  /** Delay before the first retry. It is doubled for each further one, up to `maxDelayMs`. */
  initialDelayMs: number;
  maxDelayMs: number;
  /** Time without progress after which an attempt fails. */
  attemptTimeoutMs: number;
  /** Whether to retry after a failure. Default: `error.isRetryable()`. */
  isRetryable?: (error: FileOperationError) => boolean;
  /** Called before each delay with the number of the retry, from 1. */
  onRetry?: (retry: number, error: FileOperationError, delayMs: number) => void;
}

export const retryPresets = {
  quick: { maxRetries: 2, initialDelayMs: 50, maxDelayMs: 500, attemptTimeoutMs: 5_000 },
  standard: { maxRetries: 3, initialDelayMs: 100, maxDelayMs: 2_000, attemptTimeoutMs: 30_000 },
} satisfies Record<string, RetryConfig>;

/** Fires when a system call has returned, with or without success, which shows that this process isn't blocked. */
export const onFileProgress = event();

/** One attempt of a retried operation. */
export interface Attempt {
  /** Restarts the time limit. Throws if the attempt has already timed out. */
  progress(): void;
}

export type FileResult<T = undefined> = Result<T, FileOperationError>;

/**
 * Runs a file operation, and retries it after temporary failures. The time limit is for the time without progress, so
 * that a large file on a slow disk can take as long as necessary.
 */
export async function withRetry<T>(
  operation: (attempt: Attempt) => Promise<FileResult<T>>,
  config: Partial<RetryConfig> = {},
): Promise<FileResult<T>> {
  const { maxRetries, initialDelayMs, maxDelayMs, attemptTimeoutMs, isRetryable, onRetry }: RetryConfig = {
    ...retryPresets.standard,
    ...config,
  };
  const maySucceed = (error: FileOperationError) => isRetryable?.(error) ?? error.isRetryable();
  for (let retry = 0; ; retry++) {
    const result = await runAttempt(operation, attemptTimeoutMs);
    if (result.ok || retry >= maxRetries || !maySucceed(result.error)) return result;
    const delay = Math.min(initialDelayMs * 2 ** retry, maxDelayMs);
    // Randomised, so that programs that compete for a locked file don't retry at the same time.
    const delayMs = Math.round(delay * (0.75 + Math.random() / 2));
    onRetry?.(retry + 1, result.error, delayMs);
    await sleep(delayMs);
  }
}

async function runAttempt<T>(
  operation: (attempt: Attempt) => Promise<FileResult<T>>,
  timeoutMs: number,
): Promise<FileResult<T>> {
  const timeout = withResolvers<FileResult<T>>();
  let givenUp: FileOperationError | undefined;
  const giveUp = () => {
    givenUp = new FileOperationError("OPERATION_TIMEOUT", { metadata: { source: "app-watchdog" } });
    timeout.resolve(err(givenUp));
  };
  let cancel = startTimer(giveUp, timeoutMs);
  const progress = () => {
    if (givenUp) throw givenUp;
    onFileProgress.fire();
    cancel();
    cancel = startTimer(giveUp, timeoutMs);
  };
  try {
    return await Promise.race([operation({ progress }), timeout.promise]);
  } finally {
    onFileProgress.fire();
    cancel();
  }
}
