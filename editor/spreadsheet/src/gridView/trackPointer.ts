import { viewport } from "@zorvy/graphics";
import { pointerStore } from "../grid/PointerStore.ts";
import { scrollStore } from "../grid/ScrollStore.ts";

/** In pixels: the scroll distance for wheel events that count in lines. */
const LINE = 40;
/**
 * In pixels: the wheel distance that zooms by a factor of e (2.7). A step of the wheel is usually 100 to 120 pixels.
 */
const ZOOM_LENGTH = 1000;

/** Tracks the pointer over an element, and handles its wheel: scrolling, and zooming with Ctrl. Ends with `signal`. */
export function trackPointer(element: HTMLElement, signal: AbortSignal): void {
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
