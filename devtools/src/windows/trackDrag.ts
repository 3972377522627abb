/**
 * Calls `onMove` with the distance from the start of a drag, and `onEnd` when it has ended, even outside the element.
 */
export function trackDrag(
  press: PointerEvent,
  onMove: (dx: number, dy: number, event: PointerEvent) => void,
  onEnd: () => void,
): void {
  const element = press.currentTarget as HTMLElement;
  const ended = new AbortController();
  const options = { signal: ended.signal };
  const follow = (event: PointerEvent) => onMove(event.clientX - press.clientX, event.clientY - press.clientY, event);
  element.addEventListener("pointermove", follow, options);
  // This event is also fired when something else captures the pointer.
  element.addEventListener(
    "lostpointercapture",
    () => {
      ended.abort();
      onEnd();
    },
    options,
  );
  element.setPointerCapture(press.pointerId);
}
