import { startTimer } from "./startTimer.ts";

export type Throttled<A extends unknown[]> = {
  (...args: A): void;
  /** Discards the pending call; the next call runs at once. */
  cancel(): void;
};

/**
 * Returns a function that runs at most once per period: the first call at once, and the last of those made since then
 * at the end of the period.
 */
export function throttle<A extends unknown[]>(run: (...args: A) => void, period: number): Throttled<A> {
  let pending: A | undefined;
  let stopTimer: (() => void) | undefined;

  const start = (args: A) => {
    stopTimer = startTimer(() => {
      const next = pending;
      stopTimer = pending = undefined;
      if (next) start(next);
    }, period);
    run(...args);
  };

  const throttled = (...args: A) => {
    if (stopTimer) pending = args;
    else start(args);
  };
  throttled.cancel = () => {
    stopTimer?.();
    stopTimer = pending = undefined;
  };
  return throttled;
}
