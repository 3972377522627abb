import { flowScheduler } from "@zorvy/signals";
import type { Task } from "@zorvy/utils";

/** How long a task may hold the page before something else gets its turn. A frame has 16 ms. */
const SLICE_MS = 12;

/** Runs a long task in slices, so that the page answers its user meanwhile. */
export function runInSlices<T>(task: Task<T>): Promise<T> {
  return flowScheduler.add(flowScheduler.createFlow(SLICE_MS, 0), task);
}

/**
 * Runs a task of the opening in longer slices: the user can do little but scroll, and each pause costs the start 4 ms.
 */
export function runInLongSlices<T>(task: Task<T>): Promise<T> {
  return flowScheduler.add(flowScheduler.createFlow(2 * SLICE_MS, 0), task);
}
