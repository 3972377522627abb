import { viewport } from "@zorvy/graphics";

const PRESS_MS = 500;
/** A finger that scrolls by more than this is no resting one, in pixels. */
const SCROLL_TOLERANCE = 5;

/**
 * Tells of a finger that rests on the pages. Browsers differ in when they ask for the context menu of a touch screen,
 * and some never do.
 */
export class LongPressDetector {
  /** Ends with the release, and its timer before that when another finger comes. */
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
    // The browser takes over a finger that scrolls, and then tells no more of it.
    for (const type of ["pointerup", "pointercancel"] as const)
      window.addEventListener(type, release, { signal: released.signal, capture: true });
  }
}
