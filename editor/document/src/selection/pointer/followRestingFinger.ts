import { contextMenuStore } from "@zorvy/editor-shared";

/** A finger that rests is never quite still, in pixels. */
const TREMBLING = 10;

/**
 * Follows a finger that has asked for the menu until it is lifted, which is no tap then. If it drags, it does so as
 * soon as it moves, in the way in which a mouse does.
 */
export function followRestingFinger(press: PointerEvent, drags: boolean): void {
  const target = press.target!;
  const ended = new AbortController();
  const options = { signal: ended.signal, capture: true, passive: false };
  let isDragging = false;
  const send = (type: string, { clientX, clientY }: Touch | PointerEvent, buttons = 1) =>
    target.dispatchEvent(
      new MouseEvent(type, { bubbles: true, cancelable: true, clientX, clientY, buttons, detail: 1 }),
    );

  const move = (event: TouchEvent) => {
    // The browser would scroll.
    if (event.cancelable) event.preventDefault();
    if (!drags) return;
    const touch = event.touches[0]!;
    if (!isDragging) {
      if (Math.hypot(touch.clientX - press.clientX, touch.clientY - press.clientY) < TREMBLING) return;
      isDragging = true;
      contextMenuStore.close();
      send("mousedown", press);
    }
    send("mousemove", touch);
  };
  const release = (place: Touch | PointerEvent) => {
    ended.abort();
    if (isDragging) send("mouseup", place, 0);
  };
  window.addEventListener("touchmove", move, options);
  const lift = (event: TouchEvent) => {
    // The browser would click.
    if (event.cancelable) event.preventDefault();
    release(event.changedTouches[0]!);
  };
  window.addEventListener("touchend", lift, options);
  // Where it came from, nothing is moved.
  window.addEventListener("touchcancel", () => release(press), options);
}
