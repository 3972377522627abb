/*
 * Connects pointer events on the sheet to the kinds of gestures. A press is stored in
 * pointerStore, read back as a place in the sheet and offered to the kinds in their order; the
 * gesture that one of them returns is then driven by trackPointerDrag until it is dropped or
 * cancelled. Places come from pointerStore and not from the event, so its position must be current
 * before they are read. While a drag is outside the scrolling pane, the distance from it makes the
 * sheet scroll.
 */
import { busyUser, documentFocus } from "@zorvy/editor-shared";
import type { Point } from "@zorvy/graphics";
import { clamp, trackPointerDrag } from "@zorvy/utils";
import { editAtPointer } from "../cellEditor/editAtPointer.ts";
import { focusCells } from "../fields/focusCells.ts";
import { gridDataStore } from "../grid/GridDataStore.ts";
import { panesStore } from "../grid/PanesStore.ts";
import { pointerStore } from "../grid/PointerStore.ts";
import { scrollStore } from "../grid/ScrollStore.ts";
import type { Gesture, GestureKind, Press, SheetPosition } from "./Gesture.ts";

/**
 * Starts gestures for presses on the sheet: the first matching kind handles the press. Presses in the text of an edited
 * cell are ignored.
 */
export function handleGestures(element: HTMLElement, kinds: readonly GestureKind[], signal: AbortSignal): void {
  const begin = (event: PointerEvent) => {
    if (!event.isPrimary || !isOverSheet(event)) return;
    pointerStore.setPosition(positionOn(element, event));
    pointerStore.isTouch = event.pointerType === "touch";
    focusCells();
    // The right button only lets a kind select what is under the pointer, and never starts a drag.
    if (event.button === 2) kinds.some((kind) => kind.select?.(placeUnderPointer()));
    if (event.button !== 0) return;
    const press: Press = {
      ...placeUnderPointer(),
      adds: event.ctrlKey || event.metaKey,
      extends: event.shiftKey,
      isTouch: pointerStore.isTouch,
    };
    // Keeps the focus where it is.
    event.preventDefault();
    for (const kind of kinds) {
      // The order of the kinds matters, as a kind may act as soon as it begins:
      // insertCellsByPointer already inserts a range here. So no other kind is asked after one has
      // accepted.
      const gesture = kind.begin(press);
      if (gesture) {
        followGesture(element, event, gesture, signal);
        return;
      }
    }
  };
  element.addEventListener("pointerdown", begin, { signal });
  const takeDoubleClick = (event: MouseEvent) => {
    if (!isOverSheet(event)) return;
    const place = placeUnderPointer();
    const { isTouch } = pointerStore;
    // A double tap skips the kinds and goes straight to editing.
    if (!isTouch && kinds.some((kind) => kind.doubleClick?.(place))) return;
    // Headers have negative indexes, and there is nothing to edit in them.
    if (place.row >= 0 && place.column >= 0) editAtPointer(event, isTouch);
  };
  element.addEventListener("dblclick", takeDoubleClick, { signal });
  const showCursor = (event: PointerEvent) => {
    // With a button held, the cursor stays as it was at the press.
    if (event.buttons) return;
    const place = placeUnderPointer();
    element.style.cursor = kinds.map((kind) => kind.cursorAt?.(place)).find((cursor) => cursor) ?? "";
  };
  element.addEventListener("pointermove", showCursor, { signal });
}

function isOverSheet({ target }: Event): boolean {
  return !(target as Element).closest(".zrv-cell-editor, button, textarea");
}

function positionOn(element: HTMLElement, { clientX, clientY }: MouseEvent): Point {
  const { left, top } = element.getBoundingClientRect();
  return { x: clientX - left, y: clientY - top };
}

function placeUnderPointer(): SheetPosition {
  const { dataX: x, dataY: y } = pointerStore;
  const { rs, cs } = gridDataStore;
  return { point: { x, y }, row: rs.indexAt(y), column: cs.indexAt(x) };
}

function followGesture(element: HTMLElement, press: PointerEvent, gesture: Gesture, owner: AbortSignal): void {
  // Kept from the press, because a start in a header limits the scrolling for the whole drag.
  const start = placeUnderPointer();
  const move = (pointer: MouseEvent) => {
    pointerStore.setPosition(positionOn(element, pointer));
    gesture.move(placeUnderPointer());
  };
  const end = () => gesture.end?.();
  // Must be called before the drag can scroll anything.
  const returnToPlace = documentFocus.rememberScrollPosition();
  const ended = trackPointerDrag(press, {
    move,
    click: end,
    drop: end,
    cancel: (release) => {
      // A gesture without its own cancel, such as that of insertCellsByPointer, is ended instead.
      (gesture.cancel ?? gesture.end)?.call(gesture);
      // The sheet has scrolled while the pointer was leaving it.
      if (release) returnToPlace();
    },
    isSelecting: gesture.isSelecting,
    target: gesture.movesContent ? element : undefined,
    scroller: {
      distanceOutside: (pointer) => distanceOutside(positionOn(element, pointer), start),
      scrollBy: (distance) => scrollStore.scrollBy(distance),
    },
  });
  // The pointer of a simulated press may no longer exist.
  if (press.isTrusted) element.setPointerCapture(press.pointerId);
  // The user counts as busy from now on, and the returned function is called when the drag is
  // over.
  ended.signal.addEventListener("abort", busyUser.begin());
  // Aborting the owner also ends a running drag. The listener goes away with the drag, so finished
  // ones don't pile up on the owner.
  owner.addEventListener("abort", () => ended.abort(), { signal: ended.signal });
}

/**
 * Returns how far the pointer is outside the scrolling pane. A drag that begins in a header scrolls only in the
 * direction of that header.
 */
function distanceOutside(position: Point, start: SheetPosition): Point {
  const [first, pane] = [panesStore.panes[0]!, panesStore.panes.at(-1)!];
  // Signed: for a pane from 50 to 249, a pointer at 260 gives 11, one at 40 gives -10, and one
  // inside gives 0.
  const beyond = (at: number, from: number, to: number) => at - clamp(at, from, to);
  const x = start.column < 0 ? 0 : beyond(position.x, pane.x, pane.x + pane.width - 1);
  const y = start.row < 0 ? 0 : beyond(position.y, pane.y, pane.y + pane.height - 1);
  // Frozen panes lie before the scrolling one, so a pointer over them has a negative distance. It
  // is ignored there, as otherwise the sheet would scroll back whenever frozen cells are dragged
  // over. A pointer beyond the far edge still scrolls.
  const isInFrozen = (start.column < 0 || position.x >= first.x) && (start.row < 0 || position.y >= first.y);
  return isInFrozen && x <= 0 && y <= 0 ? { x: 0, y: 0 } : { x, y };
}
