import { reaction } from "@zorvy/signals";
import { sleep } from "@zorvy/utils";
import type { TrackedDocument } from "./SaveTracker.ts";

/** A document that hasn't changed for so long is not being typed in. */
const PAUSE_MS = 1_000;
/** Who types on and on is copied between two keys. That fails with a long document, and so isn't tried for ever. */
const SHORT_PAUSE_MS = 50;
const SHORT_PAUSES_AFTER_MS = 3_000;
const SHORT_ATTEMPTS = 5;
/** Losing more of what was typed would be worse than a key that shows late. */
const PATIENCE_MS = 30_000;

/**
 * Captures a document without getting in the user's way: in a pause, and again in the next one when a change comes
 * between. `capture` rejects when its signal has aborted. When no pause is long enough, it ends up without one, and the
 * page holds still for it.
 */
export async function captureInPause<Captured>(
  document: Pick<TrackedDocument, "changedAt">,
  capture: (signal?: AbortSignal) => Promise<Captured>,
): Promise<Captured> {
  const start = performance.now();
  for (let shortAttempts = 0; performance.now() < start + PATIENCE_MS; ) {
    const isShort = performance.now() > start + SHORT_PAUSES_AFTER_MS && shortAttempts < SHORT_ATTEMPTS;
    const change = new AbortController();
    const stopWatching = reaction(
      () => document.changedAt,
      () => change.abort(),
    );
    try {
      await sleep(isShort ? SHORT_PAUSE_MS : PAUSE_MS, change.signal);
      if (isShort) shortAttempts++;
      return await capture(change.signal);
    } catch (error) {
      if (error !== change.signal.reason) throw error;
    } finally {
      stopWatching();
    }
  }
  return capture();
}
