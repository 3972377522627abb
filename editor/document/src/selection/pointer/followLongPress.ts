import { contextMenuStore } from "@zorvy/editor-shared";

/** Movements below this distance in pixels don't count, because a finger is never quite still. */
const MOVE_TOLERANCE = 10;

/**
 * Tracks a finger after a long press until it is lifted, without a click at the end. If `drags` is true, moving the
 * finger dispatches mouse events for dragging.
 */
export function followLongPress(press: PointerEvent, drags: boolean): void {
  const target = press.target!;
  const ended = new AbortController();
  const options = { signal: ended.signal, capture: true, passive: false };
  let isDragging = false;
  const send = (type: string, { clientX, clientY }: Touch | PointerEvent, buttons = 1) =>
    target.dispatchEvent(
      new MouseEvent(type, { bubbles: true, cancelable: true, clientX, clientY, buttons, detail: 1 }),
    );

  const move = (event: TouchEvent) => {
    // Prevents the browser from scrolling.
    if (event.cancelable) event.preventDefault();
    if (!drags) return;
    const touch = event.touches[0]!;
    if (!isDragging) {
      if (Math.hypot(touch.clientX - press.clientX, touch.clientY - press.clientY) < MOVE_TOLERANCE) return;
      isDragging = true;
      contextMenuStore.close();
      send("mousedown", press);
    }
    send("mousemove", touch);
  };
  const release = (position: Touch | PointerEvent) => {
    ended.abort();
    if (isDragging) send("mouseup", position, 0);
  };
  window.addEventListener("touchmove", move, options);
  const lift = (event: TouchEvent) => {
    // Prevents the browser from clicking.
    if (event.cancelable) event.preventDefault();
    release(event.changedTouches[0]!);
  };
  window.addEventListener("touchend", lift, options);
  // Dropping at the start of the drag moves nothing.
  window.addEventListener("touchcancel", () => release(press), options);
}
