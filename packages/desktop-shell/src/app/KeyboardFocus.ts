import type { Window } from "../window/Window.ts";

/**
 * Knows which window has the keyboard. Each page tells that of its own window alone, and one may be later than another.
 */
export class KeyboardFocus {
  /** The windows whose pages have last said that they have it. */
  readonly #windows = new Set<Window>();

  /** The last of them: what the others say is overdue. */
  get window(): Window | null {
    return [...this.#windows].at(-1) ?? null;
  }

  /** Returns the window that has the keyboard now, if it has just got it. */
  hear(window: Window, focused: boolean): Window | undefined {
    const before = this.window;
    this.#windows.delete(window);
    if (focused) this.#windows.add(window);
    const now = this.window;
    return now && (focused || now !== before) ? now : undefined;
  }
}
