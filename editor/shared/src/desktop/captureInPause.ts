import { reaction } from "@zorvy/signals";
import { sleep } from "@zorvy/utils";
import type { CaptureOptions } from "./DesktopService.ts";
import type { TrackedDocument } from "./SaveTracker.ts";

/** A document that hasn't changed for so long is not being typed in. */
const PAUSE_MS = 1_000;
/**
 * Who types on and on is copied between two keys: at once, after this time, and then whenever twice the time has gone.
 */
const PATIENCE_MS = 1_500;
/**
 * The part of that time for which the page may hold still. So short documents are copied soon, and no key of a long one
 * shows late.
 */
const STOP_SHARE = 0.05;
/** Losing more of what was typed would be worse than a key that shows late. */
const LAST_PATIENCE_MS = 30_000;

/**
 * Captures a document without getting in the user's way: in a pause, and again in the next one when a change comes
 * between. A user who makes none must not lose all that he types, so the longer he goes on, the longer the page may
 * hold still for the capture. `capture` rejects when it was given up for a change.
 */
export async function captureInPause<Captured>(
  document: Pick<TrackedDocument, "changedAt">,
  capture: (options?: Pick<CaptureOptions, "change" | "stopMs">) => Promise<Captured>,
): Promise<Captured> {
  const start = performance.now();
  for (let patienceMs = 0; performance.now() < start + LAST_PATIENCE_MS; ) {
    const change = new AbortController();
    const stopWatching = reaction(
      () => document.changedAt,
      () => change.abort(),
    );
    try {
      const left = start + patienceMs - performance.now();
      // Keys that come faster than the page can show them would put off even the shortest sleep for ever.
      if (left > 0) await sleep(Math.min(PAUSE_MS, left), change.signal);
      const waited = performance.now() - start;
      if (left <= PAUSE_MS) patienceMs = Math.max(PATIENCE_MS, 2 * waited);
      return await capture({ change: change.signal, stopMs: STOP_SHARE * waited });
    } catch (error) {
      if (error !== change.signal.reason) throw error;
    } finally {
      stopWatching();
    }
  }
  return capture();
}
