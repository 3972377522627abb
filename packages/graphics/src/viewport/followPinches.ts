import type { Point } from "./ViewRect.ts";

/** Is told how far two fingers are apart, as a multiple of how far they were at first. */
type PinchListener = (scale: number) => void;

/**
 * Follows two fingers on a touch screen, until the signal ends it. `onPinchStart` gets the point of the window between
 * them, and returns what hears of the rest of that pinch.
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
    // The browser would magnify the whole window.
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
