import { flowScheduler } from "@zorvy/signals";
import { sleep, type Task } from "@zorvy/utils";

/** How long a task may hold the page before something else gets its turn. A frame has 16 ms. */
const SLICE_MS = 12;

/** Timers that repeat without a pause are due again after 4 ms. */
const TURN_MS = 5;

/**
 * Ends when all that is due has had its turn. Await it between two pieces of work. It may begin before the first one: the time
 * passes with that.
 */
export function letOthersWork(): Promise<void> {
  return sleep(TURN_MS);
}

/** Runs a long task in slices, so that the page answers its user meanwhile. */
export function runInSlices<T>(task: Task<T>): Promise<T> {
  return flowScheduler.add(flowScheduler.createFlow(SLICE_MS, 0), task);
}

/** Runs a task of the opening in longer slices: the user can do little but scroll, and each pause costs the start 4 ms. */
export function runInLongSlices<T>(task: Task<T>): Promise<T> {
  return flowScheduler.add(flowScheduler.createFlow(2 * SLICE_MS, 0), task);
}
