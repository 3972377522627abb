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
  /**
   * Hides what `move` has shown, and changes nothing. Escape, the right button or the system has ended the gesture, or
   * content is moved outside the sheet. Without it, the gesture just ends.
   */
  cancel?(): void;
  /** Whether it takes content along, which stays where it is if the button is let go anywhere but over the sheet. */
  readonly movesContent?: boolean;
  /** Whether it selects cells. Other gestures with a `cancel` are cancelled if they end where they began. */
  readonly isSelecting?: boolean;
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
