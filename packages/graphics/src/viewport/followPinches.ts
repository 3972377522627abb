import type { Point } from "./ViewRect.ts";

/** Called with the distance between two fingers, relative to the initial one. */
type PinchListener = (scale: number) => void;

/**
 * Tracks pinch gestures on a touch screen until `signal` aborts. `onPinchStart` receives the centre of the two fingers,
 * and returns the listener for this pinch.
 */
export function followPinches(
  element: HTMLElement,
  onPinchStart: (center: Point) => PinchListener,
  signal: AbortSignal,
): void {
  let pinch: { distance: number; onPinch: PinchListener } | undefined;

  const follow = (event: TouchEvent) => {
    const [first, second, third] = event.touches;
    if (!first || !second || third) {
      pinch = undefined;
      return;
    }
    // Prevents the browser from magnifying the whole window.
    if (event.cancelable) event.preventDefault();
    const distance = Math.max(Math.hypot(first.clientX - second.clientX, first.clientY - second.clientY), 1);
    const center = { x: (first.clientX + second.clientX) / 2, y: (first.clientY + second.clientY) / 2 };
    if (pinch) pinch.onPinch(distance / pinch.distance);
    else pinch = { distance, onPinch: onPinchStart(center) };
  };
  for (const type of ["touchstart", "touchmove", "touchend", "touchcancel"] as const) {
    element.addEventListener(type, follow, { passive: false, signal });
  }
}
