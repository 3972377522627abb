import { reaction } from "@zorvy/signals";
import { sleep } from "@zorvy/utils";
import type { TrackedDocument } from "./SaveTracker.ts";

/** A document that hasn't changed for so long is not being typed in. */
const PAUSE_MS = 1_000;
/** The main process waits for a minute. The rest of that is for a capture that insists. */
const PATIENCE_MS = 45_000;

/**
 * Captures a document without getting in the user's way: in a pause, and again in the next one when a change comes
 * between. `capture` rejects when its signal has aborted, and holds the page still where it must when it gets none.
 */
export async function captureInPause<Captured>(
  document: Pick<TrackedDocument, "changedAt">,
  capture: (signal?: AbortSignal) => Promise<Captured>,
): Promise<Captured> {
  for (const giveUpAt = performance.now() + PATIENCE_MS; performance.now() < giveUpAt; ) {
    const change = new AbortController();
    const stopWatching = reaction(
      () => document.changedAt,
      () => change.abort(),
    );
    try {
      await sleep(PAUSE_MS, change.signal);
      return await capture(change.signal);
    } catch (error) {
      if (error !== change.signal.reason) throw error;
    } finally {
      stopWatching();
    }
  }
  return capture();
}
