import { sleep } from "./sleep.ts";

/** Browsers delay nested timers by at least 4 ms, so a timer of 5 ms runs after all that are due. */
const YIELD_MS = 5;

/**
 * Resolves after all other due tasks have run. Await it between two pieces of work. To save time, call it before the
 * first piece and await it afterwards.
 */
export function yieldToOtherTasks(): Promise<void> {
  return sleep(YIELD_MS);
}
