import type { Window } from "../window/Window.ts";

/**
 * Tracks which window has the focus. Each page reports only the focus of its own window, and the reports can arrive out
 * of order.
 */
export class KeyboardFocus {
  /** The windows whose last report was that they have the focus. */
  readonly #windows = new Set<Window>();

  /** The latest of them. The others just haven't reported the loss of their focus yet. */
  get window(): Window | null {
    return [...this.#windows].at(-1) ?? null;
  }

  /** Processes the report of a window. Returns the window that has just got the focus, if any. */
  update(window: Window, focused: boolean): Window | undefined {
    const before = this.window;
    this.#windows.delete(window);
    if (focused) this.#windows.add(window);
    const now = this.window;
    return now && (focused || now !== before) ? now : undefined;
  }
}
