import { AbortablePromise } from "./AbortablePromise.ts";
import { startTimer } from "./startTimer.ts";

/** Resolves after the given time, or rejects with the signal's reason as soon as the signal aborts. */
export function sleep(milliseconds: number, signal?: AbortSignal): AbortablePromise<void> {
  return new AbortablePromise((resolve) => startTimer(resolve, milliseconds), signal);
}
