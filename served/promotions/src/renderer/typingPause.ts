import { startTimer } from "@zorvy/utils";
import { useEffect, useState } from "react";

const PAUSE_MS = 3000;

/** The time since the user's last input. */
class TypingPause {
  #lastAt = Number.NEGATIVE_INFINITY;
  #isComposing = false;

  /** Starts to track input. Returns a function that stops it. */
  track(): () => void {
    const ended = new AbortController();
    const on = <Name extends keyof WindowEventMap>(name: Name, note: (event: WindowEventMap[Name]) => void) =>
      window.addEventListener(name, note, { capture: true, signal: ended.signal });
    const noteWork = () => {
      this.#lastAt = performance.now();
    };
    // The user may be about to type.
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

  /** Call this when the user has explicitly requested what appears next. */
  end(): void {
    this.#isComposing = false;
    this.#lastAt = Number.NEGATIVE_INFINITY;
  }

  /** The minimum time until the user has paused, in milliseconds. */
  get rest(): number {
    return this.#isComposing ? PAUSE_MS : Math.max(0, this.#lastAt + PAUSE_MS - performance.now());
  }
}

export const typingPause = new TypingPause();

/**
 * Returns whether something may appear and take the focus. That is delayed until the user has stopped typing, so that
 * it doesn't receive keystrokes for the document.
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
