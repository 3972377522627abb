import { MAX_KEY_INTERVAL_MS, TYPING_PAUSE_MS } from "@zorvy/constants";
import { sleep } from "@zorvy/utils";

const NOTICE_DELAY_MS = 1000;

/** Tracks when the user of a window types. */
export class TypingMonitor {
  #pressedAt = Number.NEGATIVE_INFINITY;
  #wroteAt = Number.NEGATIVE_INFINITY;

  noteKey(writes: boolean): void {
    this.#pressedAt = performance.now();
    if (writes) this.#wroteAt = this.#pressedAt;
  }

  /** Whether the user is typing, and may continue to do so even if a dialog appears. */
  isWriting(): boolean {
    return performance.now() - this.#wroteAt <= TYPING_PAUSE_MS;
  }

  /** Resolves when no key has been pressed for a moment, so that the user has probably noticed a new dialog. */
  async stop(): Promise<void> {
    for (;;) {
      const rest = this.#pressedAt + NOTICE_DELAY_MS - performance.now();
      if (rest <= 0) return;
      await sleep(rest);
    }
  }

  /**
   * Resolves when a dialog can take the focus without catching typed keys. If a key was pressed recently, waits for a
   * moment, because the user may have triggered a command by mistake and continue to type.
   */
  async pause(): Promise<void> {
    const askedAt = performance.now();
    if (askedAt - this.#pressedAt > TYPING_PAUSE_MS) return;
    await sleep(MAX_KEY_INTERVAL_MS);
    while (this.#wroteAt >= askedAt) {
      const rest = this.#wroteAt + TYPING_PAUSE_MS - performance.now();
      if (rest <= 0) return;
      await sleep(rest);
    }
  }
}
