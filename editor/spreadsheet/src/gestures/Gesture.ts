import type { Point } from "@zorvy/graphics";

/** A place of the active sheet under the pointer. */
export interface SheetPlace {
  /** In pixels at zoom 1, from the corner of the headers. */
  readonly point: Point;
  /** -1 in the header of the columns. */
  readonly row: number;
  /** -1 in the header of the rows. */
  readonly column: number;
}

/** The main button, a pen or a finger has gone down on the sheet. */
export interface Press extends SheetPlace {
  /** With Ctrl, or Command on a Mac. */
  readonly adds: boolean;
  /** With Shift. */
  readonly extends: boolean;
  readonly isTouch: boolean;
}

/** What a press has begun. It ends with the release. */
export interface Gesture {
  /** The pointer is over another place, because it has moved or because the sheet has scrolled under it. */
  move(place: SheetPlace): void;
  /** The button is up again. */
  end?(): void;
  /** The system has taken the pointer away, or Escape was pressed. Without it, the gesture just ends. */
  cancel?(): void;
  /** It takes cells along, which stay where they are when they are let go outside the window. */
  readonly movesCells?: boolean;
}

/** The gesture of a press that must do nothing. */
export const idleGesture: Gesture = { move() {} };

/** Something that a press on the sheet can begin. */
export interface GestureKind {
  /** Begins the gesture, if the press is one for it. */
  begin(press: Press): Gesture | undefined;
  /**
   * Selects what is under the pointer, for which a menu is about to open. Returns whether there was something for it.
   */
  select?(place: SheetPlace): boolean;
  /** The pointer's look where a press would begin it, as CSS names it. */
  cursorAt?(place: SheetPlace): string | undefined;
  /** Acts on a double click. Returns whether that was meant for it. */
  doubleClick?(place: SheetPlace): boolean;
}
