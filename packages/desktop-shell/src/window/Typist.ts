import { NEXT_KEY_MS, TYPING_PAUSE_MS } from "@zorvy/constants";
import { sleep } from "@zorvy/utils";

const LOOK_UP_MS = 1000;

/** Knows how the user of a window types. */
export class Typist {
  #pressedAt = Number.NEGATIVE_INFINITY;
  #wroteAt = Number.NEGATIVE_INFINITY;

  noteKey(writes: boolean): void {
    this.#pressedAt = performance.now();
    if (writes) this.#wroteAt = this.#pressedAt;
  }

  /** Whether the user is in the midst of a text, and may go on with that whatever comes up. */
  isWriting(): boolean {
    return performance.now() - this.#wroteAt <= TYPING_PAUSE_MS;
  }

  /**
   * Resolves when no key has been pressed for a moment: whoever was writing has seen what has come up, and turns to it.
   */
  async stop(): Promise<void> {
    for (;;) {
      const rest = this.#pressedAt + LOOK_UP_MS - performance.now();
      if (rest <= 0) return;
      await sleep(rest);
    }
  }

  /**
   * Resolves when the keyboard may be taken away: no key is on its way into the page. Whoever has just pressed one may
   * have hit a command by mistake and go on, which the next moment shows.
   */
  async pause(): Promise<void> {
    const askedAt = performance.now();
    if (askedAt - this.#pressedAt > TYPING_PAUSE_MS) return;
    await sleep(NEXT_KEY_MS);
    while (this.#wroteAt >= askedAt) {
      const rest = this.#wroteAt + TYPING_PAUSE_MS - performance.now();
      if (rest <= 0) return;
      await sleep(rest);
    }
  }
}
