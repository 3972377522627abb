import { busyUser } from "@zorvy/editor-shared";
import { isOutsideWindow } from "@zorvy/editor-shared/clipboard";
import { clamp } from "@zorvy/utils";
import { openAtPointer } from "../cellEditor/openAtPointer.ts";
import { focusCells } from "../fields/focusCells.ts";
import { gridDataStore } from "../grid/GridDataStore.ts";
import { panesStore } from "../grid/PanesStore.ts";
import { pointerStore } from "../grid/PointerStore.ts";
import { scrollStore } from "../grid/ScrollStore.ts";
import type { Gesture, GestureKind, Press, SheetPlace } from "./Gesture.ts";

/** A hand that clicks isn't quite still. */
const CLICK_TOLERANCE = 3;
/** How far a sheet scrolls in each frame, for each pixel that the pointer is beyond its edge. */
const SCROLL_SHARE = 0.25;
const MOST_SCROLLED = 60;

/**
 * Lets presses on the sheet begin gestures, of which the first that wants one gets it. The text of a cell that is
 * edited has its presses to itself.
 */
export function followGestures(element: HTMLElement, kinds: readonly GestureKind[], signal: AbortSignal): void {
  const begin = (event: PointerEvent) => {
    if (!event.isPrimary || !isOverSheet(event)) return;
    const { left, top } = element.getBoundingClientRect();
    pointerStore.setPosition({ x: event.clientX - left, y: event.clientY - top });
    pointerStore.isTouch = event.pointerType === "touch";
    focusCells();
    if (event.button === 2) kinds.some((kind) => kind.select?.(placeUnderPointer()));
    if (event.button !== 0) return;
    const press: Press = {
      ...placeUnderPointer(),
      adds: event.ctrlKey || event.metaKey,
      extends: event.shiftKey,
      isTouch: pointerStore.isTouch,
    };
    // The focus stays where it is now.
    event.preventDefault();
    for (const kind of kinds) {
      const gesture = kind.begin(press);
      if (gesture) {
        followDrag(element, event, gesture, signal);
        return;
      }
    }
  };
  element.addEventListener("pointerdown", begin, { signal });
  const takeDoubleClick = (event: MouseEvent) => {
    if (!isOverSheet(event)) return;
    const place = placeUnderPointer();
    const { isTouch } = pointerStore;
    if (!isTouch && kinds.some((kind) => kind.doubleClick?.(place))) return;
    if (place.row >= 0 && place.column >= 0) openAtPointer(event, isTouch);
  };
  element.addEventListener("dblclick", takeDoubleClick, { signal });
  const showCursor = (event: PointerEvent) => {
    if (event.buttons) return;
    const place = placeUnderPointer();
    element.style.cursor = kinds.map((kind) => kind.cursorAt?.(place)).find((cursor) => cursor) ?? "";
  };
  element.addEventListener("pointermove", showCursor, { signal });
}

function isOverSheet({ target }: Event): boolean {
  return !(target as Element).closest(".zrv-cell-editor, button, textarea");
}

function placeUnderPointer(): SheetPlace {
  const { dataX: x, dataY: y } = pointerStore;
  const { rs, cs } = gridDataStore;
  return { point: { x, y }, row: rs.indexAt(y), column: cs.indexAt(x) };
}

function followDrag(element: HTMLElement, press: PointerEvent, gesture: Gesture, owner: AbortSignal): void {
  const ended = new AbortController();
  const signal = AbortSignal.any([ended.signal, owner]);
  const { clientX: startX, clientY: startY, pointerId } = press;
  const start = placeUnderPointer();
  let position = pointerStore.position;
  let hasMoved = false;
  let frame = 0;

  const moveTo = ({ clientX, clientY }: PointerEvent) => {
    hasMoved ||= Math.hypot(clientX - startX, clientY - startY) > CLICK_TOLERANCE;
    if (!hasMoved) return;
    const { left, top } = element.getBoundingClientRect();
    position = { x: clientX - left, y: clientY - top };
    pointerStore.setPosition(position);
    gesture.move(placeUnderPointer());
  };
  /**
   * Beyond the edge of what scrolls, the sheet comes to the pointer. A drag that begins in a header goes only along
   * that.
   */
  const scroll = () => {
    frame = requestAnimationFrame(scroll);
    const [first, pane] = [panesStore.panes[0]!, panesStore.panes.at(-1)!];
    const beyond = (at: number, from: number, to: number) =>
      clamp((at - clamp(at, from, to)) * SCROLL_SHARE, -MOST_SCROLLED, MOST_SCROLLED);
    const [x, y] = [
      start.column < 0 ? 0 : beyond(position.x, pane.x, pane.x + pane.width - 1),
      start.row < 0 ? 0 : beyond(position.y, pane.y, pane.y + pane.height - 1),
    ];
    const isInFrozen = (start.column < 0 || position.x >= first.x) && (start.row < 0 || position.y >= first.y);
    if (!hasMoved || (!x && !y) || (isInFrozen && x <= 0 && y <= 0)) return;
    scrollStore.scrollBy({ x, y });
    gesture.move(placeUnderPointer());
  };
  const finish = (end: () => void) => {
    ended.abort();
    cancelAnimationFrame(frame);
    end();
  };

  signal.addEventListener("abort", busyUser.begin());
  // The pointer of a press that was held may be gone.
  if (press.isTrusted) element.setPointerCapture(pointerId);
  frame = requestAnimationFrame(scroll);
  element.addEventListener("pointermove", moveTo, { signal });
  const release = (event: PointerEvent) => {
    // The last move may have come with the release alone.
    moveTo(event);
    if (gesture.movesCells && isOutsideWindow(event)) cancel();
    else finish(() => gesture.end?.());
  };
  element.addEventListener("pointerup", release, { signal });
  const cancel = () => finish(() => (gesture.cancel ?? gesture.end)?.call(gesture));
  element.addEventListener("pointercancel", cancel, { signal });
  const stopOnEscape = (event: KeyboardEvent) => {
    if (event.key !== "Escape" || !gesture.cancel) return;
    event.stopPropagation();
    cancel();
  };
  window.addEventListener("keydown", stopOnEscape, { capture: true, signal });
}
