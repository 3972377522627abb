import { sleep } from "./sleep.ts";

/** Timers that a browser repeats without a pause are due again after 4 ms. */
const TURN_MS = 5;

/**
 * Ends when all that is due has had its turn. Await it between two pieces of work. It may begin before the first one:
 * the time passes with that.
 */
export function letOthersWork(): Promise<void> {
  return sleep(TURN_MS);
}
