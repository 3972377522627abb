import { viewport } from "@zorvy/graphics";
import { pointerStore } from "../grid/PointerStore.ts";
import { scrollStore } from "../grid/ScrollStore.ts";

/** How far a wheel scrolls with each line, if it counts in lines, in pixels. */
const LINE = 40;
/** Turning the wheel so far makes everything 2.7 times larger. A usual step of it is 100 to 120 pixels. */
const ZOOM_LENGTH = 1000;

/** Follows the pointer over an element and lets its wheel scroll and, with Ctrl, zoom, until the signal ends it. */
export function followPointer(element: HTMLElement, signal: AbortSignal): void {
  const positionOf = ({ clientX, clientY }: MouseEvent) => {
    const { left, top } = element.getBoundingClientRect();
    return { x: clientX - left, y: clientY - top };
  };

  const turnWheel = (event: WheelEvent) => {
    event.preventDefault();
    const unit = [1, LINE, scrollStore.size.height][event.deltaMode]!;
    const [x, y] = [event.deltaX * unit, event.deltaY * unit];
    if (event.ctrlKey || event.metaKey) {
      if (viewport.disableZoom) return;
      scrollStore.setZoom(scrollStore.zoom * Math.exp(-y / ZOOM_LENGTH), positionOf(event));
    } else scrollStore.scrollBy(event.shiftKey && !x ? { x: y, y: 0 } : { x, y });
  };

  element.addEventListener("wheel", turnWheel, { passive: false, signal });
  element.addEventListener("pointermove", (event) => pointerStore.setPosition(positionOf(event)), { signal });
  element.addEventListener("pointerleave", () => pointerStore.setPosition(undefined), { signal });
}
