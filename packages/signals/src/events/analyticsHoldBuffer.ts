import { startTimer } from "@zorvy/utils";
import { logger } from "../logging/Logger.ts";

export interface HoldBufferOptions {
  /** Maximum number of delayed calls. */
  maxPending?: number;
  /** Maximum duration of a hold, in milliseconds. */
  timeoutMs?: number;
}

/**
 * Forwards calls to `sink`, and can delay them for a while: the first events of a renderer wait until its settings are
 * loaded.
 */
export function analyticsHoldBuffer<Args extends unknown[]>(
  sink: (...args: Args) => void,
  { maxPending = 100, timeoutMs = 10_000 }: HoldBufferOptions = {},
) {
  let pending: Args[] = [];
  let stopTimer: (() => void) | undefined;

  const release = () => {
    if (!stopTimer) return;
    stopTimer();
    stopTimer = undefined;
    const calls = pending;
    pending = [];
    for (const args of calls) sink(...args);
  };

  return {
    /** Calls the sink now, or when the hold ends. */
    push(...args: Args): void {
      if (stopTimer && pending.length < maxPending) {
        pending.push(args);
        return;
      }
      if (stopTimer) {
        logger.warn("Tallyo hold buffer overflow, flushing buffered events", "common");
        release();
      }
      sink(...args);
    },
    /** Delays calls until the returned function is called or `timeoutMs` has passed. */
    hold(): () => void {
      stopTimer ??= startTimer(() => {
        logger.warn("Tallyo hold timed out, flushing buffered events", "common");
        release();
      }, timeoutMs);
      return release;
    },
    /** Discards the delayed calls. */
    clear(): void {
      pending = [];
    },
  };
}
