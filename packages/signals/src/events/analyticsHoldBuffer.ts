import { startTimer } from "@zorvy/utils";
import { logger } from "../logging/Logger.ts";

export interface HoldBufferOptions {
  /** How many calls wait at most. */
  maxPending?: number;
  /** How long a hold lasts at most, in milliseconds. */
  timeoutMs?: number;
}

/** Passes calls on to `sink`, and can hold them back for a while: the first events of a page wait for its settings. */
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
    /** Holds calls back until the returned function is called, or for the longest time allowed. */
    hold(): () => void {
      stopTimer ??= startTimer(() => {
        logger.warn("Tallyo hold timed out, flushing buffered events", "common");
        release();
      }, timeoutMs);
      return release;
    },
    /** Forgets the calls that wait. */
    clear(): void {
      pending = [];
    },
  };
}
