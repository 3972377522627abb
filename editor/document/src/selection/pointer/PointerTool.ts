import type { HitTarget } from "./HitTarget.ts";

/** An interaction of the pointer with the pages. Its feature adds it to `pointerInput`. */
export interface PointerTool {
  /** Tools with a lower order get the press first. Selecting text has 100 and accepts every press. */
  readonly order: number;
  /**
   * Called for the left and the right button. A tool handles the press by returning a gesture, which can be an empty
   * object.
   */
  press?(hit: HitTarget): PointerGesture | undefined;
  /** Returns the CSS cursor, or `undefined` to leave it to other tools. */
  cursorAt?(hit: HitTarget): string | undefined;
}

/** The callbacks that follow a press of the main button. The last one is `click`, `drop` or `cancel`. */
export interface PointerGesture {
  /** Called when the pointer has moved, or the pages have scrolled because it is at their edge. */
  move?(hit: HitTarget): void;
  /** Whether the gesture drags content. Releasing it outside the pages cancels the gesture. */
  readonly movesContent?: boolean;
  /** Called if the button is released without a move. */
  click?(hit: HitTarget): void;
  /** Called if the button is released after a move. */
  drop?(hit: HitTarget): void;
  /**
   * Removes what `move` has displayed, without changing the document. Called if Escape, the right button or the system
   * ends the gesture, if it ends where it began, or if content is dropped outside the pages: then `release` is that
   * event.
   */
  cancel?(release?: MouseEvent): void;
}
