import { viewport } from "@zorvy/graphics";
import { clamp } from "@zorvy/utils";
import { type HitTarget, hitAt } from "./HitTarget.ts";
import type { PointerGesture } from "./PointerTool.ts";

const DRAG_THRESHOLD = 5;
/** So near to the edge of the pane the pages begin to scroll, in pixels. */
const EDGE = 16;
/** In pixels a second: for each pixel that the pointer is beyond that, and at most. */
const SPEED = 20;
const TOP_SPEED = 5000;

/** Follows the pointer from a press until the gesture has ended, outside the window too. Then it calls `onEnd`. */
export function followGesture(press: MouseEvent, gesture: PointerGesture, onEnd: () => void): void {
  const ended = new AbortController();
  const options = { signal: ended.signal, capture: true };
  let last = press;
  /** The length of the way, however near its end is to its beginning. */
  let travelled = 0;
  let frame: number | undefined;

  const hasMoved = () => travelled >= (gesture.threshold ?? DRAG_THRESHOLD);
  const tell = (step: "move" | "click" | "drop", event: MouseEvent) => {
    const hit: HitTarget | undefined = gesture[step] && hitAt(event);
    if (hit) gesture[step]?.(hit);
  };
  const end = () => {
    ended.abort();
    if (frame !== undefined) cancelAnimationFrame(frame);
    onEnd();
  };
  const cancel = () => {
    end();
    gesture.cancel?.();
  };
  const scrollFrom = (before: number) => {
    frame = requestAnimationFrame((now) => {
      frame = undefined;
      if (scrollTowards(last, Math.max(0, now - before) / 1000)) scrollFrom(now);
    });
  };
  const move = (event: MouseEvent) => {
    // A window that comes to the front is told where the pointer has been all the time.
    if (!event.buttons) return;
    travelled += Math.hypot(event.x - last.x, event.y - last.y);
    last = event;
    if (!hasMoved()) return;
    tell("move", event);
    if (gesture.move && frame === undefined) scrollFrom(performance.now());
  };
  const release = (event: MouseEvent) => {
    if (event.button !== press.button) return;
    end();
    tell(hasMoved() ? "drop" : "click", event);
  };
  const breakOff = (event: KeyboardEvent) => {
    if (event.key !== "Escape") return;
    event.preventDefault();
    cancel();
  };
  window.addEventListener("mousemove", move, options);
  window.addEventListener("mouseup", release, options);
  window.addEventListener("keydown", breakOff, options);
  window.addEventListener("blur", cancel, { signal: ended.signal });
  viewport.element!.addEventListener("scroll", () => hasMoved() && tell("move", last), options);
}

/** Scrolls while the pointer is at an edge, and returns whether it is. */
function scrollTowards(pointer: MouseEvent, seconds: number): boolean {
  const { x, y } = viewport.element!.getBoundingClientRect();
  const { width, height } = viewport.viewport;
  const beyond = (place: number, length: number) => place - clamp(place, EDGE, length - EDGE);
  const [right, down] = [beyond(pointer.x - x, width), beyond(pointer.y - y, height)];
  const stepOf = (far: number) => Math.sign(far) * Math.ceil(Math.min(Math.abs(far) * SPEED, TOP_SPEED) * seconds);
  if (right || down) viewport.scrollBy({ x: stepOf(right), y: stepOf(down) }, "instant");
  return right !== 0 || down !== 0;
}
