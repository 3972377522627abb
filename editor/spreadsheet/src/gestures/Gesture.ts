import type { Point } from "@zorvy/graphics";

/** A position on the active sheet under the pointer. */
export interface SheetPosition {
  /** In pixels at zoom 1, relative to the corner of the headers. */
  readonly point: Point;
  /** -1 in the column headers. */
  readonly row: number;
  /** -1 in the row headers. */
  readonly column: number;
}

/** A press of the main button, a pen or a finger on the sheet. */
export interface Press extends SheetPosition {
  /** Whether Ctrl is pressed, or Command on a Mac. */
  readonly adds: boolean;
  /** Whether Shift is pressed. */
  readonly extends: boolean;
  readonly isTouch: boolean;
}

/** A gesture that a press has begun. It ends with the release. */
export interface Gesture {
  /** Called when the pointer is over another position, because it has moved or the sheet has scrolled. */
  move(place: SheetPosition): void;
  /** Called when the button is released. */
  end?(): void;
  /**
   * Removes the preview of `move` without changing anything. Called when Escape, the right button or the system ends
   * the gesture, or when content is dropped outside the sheet. If it is missing, `end` is called instead.
   */
  cancel?(): void;
  /** Whether the gesture moves content, which stays in place if the button is released outside the sheet. */
  readonly movesContent?: boolean;
  /** Whether the gesture selects cells. Other gestures with a `cancel` are cancelled if they end where they began. */
  readonly isSelecting?: boolean;
}

/** A gesture without any effect. */
export const idleGesture: Gesture = { move() {} };

/** A kind of gesture that a press on the sheet can begin. */
export interface GestureKind {
  /** Begins the gesture, or returns `undefined` if the press isn't for this kind. */
  begin(press: Press): Gesture | undefined;
  /** Selects the object under the pointer before a context menu opens. Returns whether there was one. */
  select?(place: SheetPosition): boolean;
  /** Returns the CSS cursor where a press would begin the gesture. */
  cursorAt?(place: SheetPosition): string | undefined;
  /** Handles a double click. Returns whether it was for this kind. */
  doubleClick?(place: SheetPosition): boolean;
}
