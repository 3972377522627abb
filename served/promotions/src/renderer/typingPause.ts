import { startTimer } from "@zorvy/utils";
import { useEffect, useState } from "react";

const PAUSE_MS = 3000;

/** When the user has last had the hands at work. */
class TypingPause {
  #lastAt = Number.NEGATIVE_INFINITY;
  #isComposing = false;

  /** Follows the user from now on. Returns the function that ends it. */
  follow(): () => void {
    const ended = new AbortController();
    const on = <Name extends keyof WindowEventMap>(name: Name, note: (event: WindowEventMap[Name]) => void) =>
      window.addEventListener(name, note, { capture: true, signal: ended.signal });
    const noteWork = () => {
      this.#lastAt = performance.now();
    };
    // The user may be about to begin.
    noteWork();
    on("keydown", noteWork);
    on("pointermove", ({ buttons }) => buttons && noteWork());
    on("compositionstart", () => {
      this.#isComposing = true;
    });
    on("compositionend", () => {
      this.#isComposing = false;
      noteWork();
    });
    return () => {
      ended.abort();
      this.end();
    };
  }

  /** The user has asked for what comes next. */
  end(): void {
    this.#isComposing = false;
    this.#lastAt = Number.NEGATIVE_INFINITY;
  }

  /** How long it takes at least until the user has paused. */
  get rest(): number {
    return this.#isComposing ? PAUSE_MS : Math.max(0, this.#lastAt + PAUSE_MS - performance.now());
  }
}

export const typingPause = new TypingPause();

/**
 * Returns whether something that was wanted may take the focus: not before the user has paused, or it would take a key
 * that is meant for the document. Once it may, it stays.
 */
export function useTypingPause(isWanted: boolean): boolean {
  const [isFree, setFree] = useState(() => isWanted && !typingPause.rest);
  useEffect(() => {
    let cancel = () => {};
    const look = () => {
      const { rest } = typingPause;
      if (rest && isWanted) cancel = startTimer(look, rest);
      else setFree(isWanted);
    };
    look();
    return () => cancel();
  }, [isWanted]);
  return isWanted && isFree;
}
