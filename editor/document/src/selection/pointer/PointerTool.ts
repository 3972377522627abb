import type { HitTarget } from "./HitTarget.ts";

/** Something that the pointer does on the pages. Add it to `pointerInput` in a service of its feature. */
export interface PointerTool {
  /** The lower is asked first. Selecting text has 100, and takes every press that is left. */
  readonly order: number;
  /** A button goes down, the right one too. The tool that returns a gesture has the press, and an empty one will do. */
  press?(hit: HitTarget): PointerGesture | undefined;
  /** The shape of the pointer, as CSS names it, where the tool has one. */
  cursorAt?(hit: HitTarget): string | undefined;
}

/** What follows a press of the main button. It ends with one of `click`, `drop` and `cancel`. */
export interface PointerGesture {
  /** The pointer has moved, or the pages under it, which scroll when it is at their edge. */
  move?(hit: HitTarget): void;
  /** Whether it takes content along, which stays where it is if the button is let go anywhere but over the pages. */
  readonly movesContent?: boolean;
  /** The button is let go without a move. */
  click?(hit: HitTarget): void;
  /** The button is let go after a move. */
  drop?(hit: HitTarget): void;
  /**
   * Hides what `move` has shown, and changes nothing. Escape, the right button or the system has ended the gesture, or
   * content is moved outside the pages: with `release` if the button was let go there.
   */
  cancel?(release?: MouseEvent): void;
}
