import { startTimer } from "./startTimer.ts";

export type Debounced<A extends unknown[]> = {
  (...args: A): void;
  /** Discards the pending call. */
  cancel(): void;
  /** Calls with these arguments on the next turn of the event loop instead of after the wait. */
  flush(...args: A): void;
};

/**
 * Returns a function that delays calls until none has come for `wait` milliseconds, and then runs once, with the last
 * arguments. Runs of an asynchronous function never overlap: calls during a run wait for its end.
 */
export function debounce<A extends unknown[]>(run: (...args: A) => unknown, wait: number): Debounced<A> {
  let pending: A | undefined;
  let currentWait = wait;
  let running = false;
  let stopTimer = () => {};

  const restart = () => {
    stopTimer();
    stopTimer = startTimer(start, currentWait);
  };
  const start = async () => {
    const args = pending!;
    pending = undefined;
    running = true;
    try {
      await run(...args);
    } finally {
      running = false;
      if (pending) restart();
    }
  };
  const schedule = (args: A, delay: number) => {
    pending = args;
    currentWait = delay;
    if (!running) restart();
  };

  const debounced = (...args: A) => schedule(args, wait);
  debounced.flush = (...args: A) => schedule(args, 0);
  debounced.cancel = () => {
    pending = undefined;
    stopTimer();
  };
  return debounced;
}
