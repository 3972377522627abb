import { type CaptureOptions, runInSlices } from "@zorvy/editor-shared";
import type { HistoryPoint } from "@zorvy/signals";
import { combineAbortSignals, type Task } from "@zorvy/utils";
import { type DocumentNode, takeTimestamp } from "@zorvy/zizove";
import { commandManager } from "./CommandManager.ts";

/** How long the first repeated attempt may block the renderer. */
const FIRST_STOP_MS = 16;

/**
 * The result of a task, and the point in the undo history up to which it includes all changes. Later changes are never
 * merged into that point.
 */
export interface ConsistentReading<Result> {
  result: Result;
  point: HistoryPoint;
}

/**
 * Runs a task that reads a whole document while the user can edit it. After an edit, the result would mix old and new
 * content, so the task is restarted. Each attempt may block the renderer four times as long as the last one, so that it
 * succeeds eventually. `signal` aborts the task. If `isInBackground` is true, later changes may be merged into the
 * returned point.
 */
export async function readConsistently<Result extends object>(
  document: DocumentNode,
  begin: () => Task<Result>,
  { signal, change, isInBackground, maxBlockingMs = 0 }: CaptureOptions = {},
): Promise<ConsistentReading<Result>> {
  const end = combineAbortSignals(signal, change);
  for (let longestStopMs = maxBlockingMs; ; longestStopMs = Math.max(FIRST_STOP_MS, 4 * longestStopMs)) {
    end.throwIfAborted();
    // Otherwise the next typing would be merged into the last undo step and count as read.
    if (!isInBackground) commandManager.finishGrouping();
    const [takenAt, point] = [takeTimestamp(), commandManager.currentPoint];
    const isPointless = () => end.aborted || document.changedAt > takenAt;
    const result = await runInSlices(abortWhen(isPointless, begin(), longestStopMs));
    if (result) return { result, point };
  }
}

/**
 * Aborts a task and returns `undefined` if `condition` is true after a pause. There are no pauses during the first
 * `maxBlockingMs`.
 */
function* abortWhen<T>(condition: () => boolean, task: Task<T>, maxBlockingMs: number): Task<T | undefined> {
  const stopsUntil = performance.now() + maxBlockingMs;
  for (let step = task.next(); ; step = task.next()) {
    if (step.done) return step.value;
    if (performance.now() < stopsUntil) continue;
    yield;
    if (condition()) return undefined;
  }
}
