import { flowScheduler } from "@zorvy/signals";
import type { Task } from "@zorvy/utils";

/** In milliseconds: how long a task may block the renderer at once. A frame takes 16 ms. */
const SLICE_MS = 12;

/** Runs a long task in slices, so that the editor stays responsive. */
export function runInSlices<T>(task: Task<T>): Promise<T> {
  return flowScheduler.add(flowScheduler.createFlow(SLICE_MS, 0), task);
}

/**
 * Runs a task during loading in longer slices: the user can hardly do more than scroll, and each pause delays the start
 * by 4 ms.
 */
export function runInLongSlices<T>(task: Task<T>): Promise<T> {
  return flowScheduler.add(flowScheduler.createFlow(2 * SLICE_MS, 0), task);
}
