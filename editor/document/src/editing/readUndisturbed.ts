import { type CaptureOptions, runInSlices } from "@zorvy/editor-shared";
import type { HistoryPoint } from "@zorvy/signals";
import { joinSignals, type Task } from "@zorvy/utils";
import { type DocumentNode, takeTimestamp } from "@zorvy/zizove";
import { commandManager } from "./CommandManager.ts";

/** For how long the page holds still when a task has to begin again. */
const FIRST_STOP_MS = 16;

/** What a task has returned, and the point up to which it has read all changes. None that came later has joined it. */
export interface Reading<Result> {
  result: Result;
  point: HistoryPoint;
}

/**
 * Runs a task that reads a whole document, while the user goes on working. With a change in the middle it would have
 * the document half old and half new, so then it begins again, and each time the page holds still for it four times as
 * long. A caller that would rather give up aborts a signal. An unnoticed reading has a point that later changes may
 * join.
 */
export async function readUndisturbed<Result extends object>(
  document: DocumentNode,
  begin: () => Task<Result>,
  { signal, change, isUnnoticed, stopMs = 0 }: CaptureOptions = {},
): Promise<Reading<Result>> {
  const end = joinSignals(signal, change);
  for (let longestStopMs = stopMs; ; longestStopMs = Math.max(FIRST_STOP_MS, 4 * longestStopMs)) {
    end.throwIfAborted();
    // Or what is typed next would join the last step of undo, and count as read.
    if (!isUnnoticed) commandManager.finishGrouping();
    const [takenAt, point] = [takeTimestamp(), commandManager.currentPoint];
    const isPointless = () => end.aborted || document.changedAt > takenAt;
    const result = await runInSlices(endWhen(isPointless, begin(), longestStopMs));
    if (result) return { result, point };
  }
}

/** Breaks off a task, without a result, when the condition holds after a pause. There is none in the first `stopMs`. */
function* endWhen<T>(condition: () => boolean, task: Task<T>, stopMs: number): Task<T | undefined> {
  const stopsUntil = performance.now() + stopMs;
  for (let step = task.next(); ; step = task.next()) {
    if (step.done) return step.value;
    if (performance.now() < stopsUntil) continue;
    yield;
    if (condition()) return undefined;
  }
}
