import { reaction } from "@zorvy/signals";
import { sleep } from "@zorvy/utils";
import type { CaptureOptions } from "./DesktopService.ts";
import type { TrackedDocument } from "./SaveTracker.ts";

/** In milliseconds: after this time without a change, the user has paused. */
const PAUSE_MS = 1_000;
/**
 * In milliseconds. During continuous typing, the document is captured between two keys: at once, after this time, and
 * then each time the elapsed time has doubled.
 */
const FIRST_WAIT_MS = 1_500;
/**
 * The share of the elapsed time for which a capture may block the renderer. So short documents are captured soon, and
 * typing in long ones isn't delayed noticeably.
 */
const STOP_SHARE = 0.05;
/**
 * In milliseconds: after this time, the capture may block the renderer. A delayed key is better than losing more text.
 */
const MAX_WAIT_MS = 30_000;

/**
 * Captures a document without disturbing the user: during a pause, and again in the next one if a change interrupts the
 * capture. For a user who types without pauses, the time for which the capture may block the renderer grows, so that
 * their text isn't lost. `capture` must reject if a change has interrupted it.
 */
export async function captureInPause<Captured>(
  document: Pick<TrackedDocument, "changedAt">,
  capture: (options?: Pick<CaptureOptions, "change" | "maxBlockingMs">) => Promise<Captured>,
): Promise<Captured> {
  const start = performance.now();
  for (let waitMs = 0; performance.now() < start + MAX_WAIT_MS; ) {
    const change = new AbortController();
    const stopWatching = reaction(
      () => document.changedAt,
      () => change.abort(),
    );
    try {
      const left = start + waitMs - performance.now();
      // If keys arrive faster than they are processed, even the shortest delay would never end.
      if (left > 0) await sleep(Math.min(PAUSE_MS, left), change.signal);
      const waited = performance.now() - start;
      if (left <= PAUSE_MS) waitMs = Math.max(FIRST_WAIT_MS, 2 * waited);
      return await capture({ change: change.signal, maxBlockingMs: STOP_SHARE * waited });
    } catch (error) {
      if (error !== change.signal.reason) throw error;
    } finally {
      stopWatching();
    }
  }
  return capture();
}
