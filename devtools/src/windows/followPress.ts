/**
 * Follows the pointer from a press on an element until it is let go, wherever it goes. `onMove` gets the way from
 * there.
 */
export function followPress(
  press: PointerEvent,
  onMove: (dx: number, dy: number, event: PointerEvent) => void,
  onEnd: () => void,
): void {
  const element = press.currentTarget as HTMLElement;
  const ended = new AbortController();
  const options = { signal: ended.signal };
  const follow = (event: PointerEvent) => onMove(event.clientX - press.clientX, event.clientY - press.clientY, event);
  element.addEventListener("pointermove", follow, options);
  // It comes when the pointer is let go, and when something takes it away.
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
