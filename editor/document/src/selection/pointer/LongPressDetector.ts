import { viewport } from "@zorvy/graphics";

const PRESS_MS = 500;
/** Scrolling by more than this distance in pixels cancels the long press. */
const SCROLL_TOLERANCE = 5;

/** Detects a long press on the pages. Browsers fire `contextmenu` for touch at different times, and some never do. */
export class LongPressDetector {
  /** Set until the finger is released. A second finger stops the timer earlier. */
  #press: { timer: ReturnType<typeof setTimeout> } | undefined;

  constructor(private readonly handle: (press: PointerEvent) => void) {}

  detect(press: PointerEvent): void {
    if (this.#press) {
      clearTimeout(this.#press.timer);
      return;
    }
    const pane = viewport.element;
    if (!pane) return;
    const { scrollLeft, scrollTop } = pane;
    const isStill = () =>
      Math.abs(pane.scrollLeft - scrollLeft) <= SCROLL_TOLERANCE &&
      Math.abs(pane.scrollTop - scrollTop) <= SCROLL_TOLERANCE;
    const timer = setTimeout(() => isStill() && this.handle(press), PRESS_MS);
    this.#press = { timer };
    const released = new AbortController();
    const release = ({ pointerId }: PointerEvent) => {
      if (pointerId !== press.pointerId) return;
      released.abort();
      clearTimeout(timer);
      this.#press = undefined;
    };
    // When a finger scrolls, the browser fires `pointercancel` and no further events.
    for (const type of ["pointerup", "pointercancel"] as const)
      window.addEventListener(type, release, { signal: released.signal, capture: true });
  }
}
