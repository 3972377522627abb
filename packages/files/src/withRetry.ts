import { event } from "@zorvy/signals";
import { err, type Result, sleep, startTimer, withResolvers } from "@zorvy/utils";
import { FileOperationError } from "./errors/FileOperationError.ts";

export interface RetryConfig {
  /** After the first attempt. */
  maxRetries: number;
  /** Before the first retry; each further wait is twice as long, up to `maxDelayMs`. */
  initialDelayMs: number;
  maxDelayMs: number;
  /** How long an attempt may stand still before it is given up. */
  attemptTimeoutMs: number;
  /** Which failures earn another attempt. Usually the error knows. */
  isRetryable?: (error: FileOperationError) => boolean;
  /** Called before each wait with the number of the retry, from 1. */
  onRetry?: (retry: number, error: FileOperationError, delayMs: number) => void;
}

export const retryPresets = {
  quick: { maxRetries: 2, initialDelayMs: 50, maxDelayMs: 500, attemptTimeoutMs: 5_000 },
  standard: { maxRetries: 3, initialDelayMs: 100, maxDelayMs: 2_000, attemptTimeoutMs: 30_000 },
} satisfies Record<string, RetryConfig>;

/** A call of the system has come back, whether it has succeeded or not: this process gets on with its files. */
export const onFileProgress = event();

/** One run of a retried operation. */
export interface Attempt {
  /** Tells that work was done: the time limit starts anew. Throws once the attempt has been given up. */
  progress(): void;
}

export type FileResult<T = undefined> = Result<T, FileOperationError>;

/**
 * Runs a file operation, and runs it again as long as its failures may pass. The limit of an attempt is for the time
 * without progress, so that a large file on a slow disk has all the time that it needs.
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
    // Programs that met at a locked file shouldn't meet again.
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
