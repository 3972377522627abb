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
  /** So far the pointer travels before it counts as moved, in pixels. It is 5 unless the gesture knows better. */
  readonly threshold?: number;
  /** The button is let go without a move. */
  click?(hit: HitTarget): void;
  /** The button is let go after a move. */
  drop?(hit: HitTarget): void;
  /** Escape or the system has broken the gesture off. */
  cancel?(): void;
}
