import type { Task } from "./Task.ts";

/** Runs a task until its result is no longer needed. Then returns `undefined`. */
export function* runUntilStale<T>(task: Task<T>, isStale: () => boolean): Task<T | undefined> {
  for (let step = task.next(); ; step = task.next()) {
    if (step.done) return step.value;
    if (isStale()) return undefined;
    yield;
  }
}
