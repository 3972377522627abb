import { when } from "@zorvy/signals";
import { AbortablePromise } from "@zorvy/utils";

/** Resolves as soon as an observable condition is true, or rejects with the signal's reason. */
export function waitUntil(condition: () => boolean, signal: AbortSignal): Promise<void> {
  return new AbortablePromise((resolve) => when(condition, resolve), signal);
}
