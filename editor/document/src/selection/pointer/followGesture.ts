import { documentFocus } from "@zorvy/editor-shared";
import { viewport } from "@zorvy/graphics";
import { clamp, trackPointerDrag } from "@zorvy/utils";
import { hitTargetAt } from "./HitTarget.ts";
import type { PointerGesture } from "./PointerTool.ts";

/** Distance from the edge of the pane, in pixels, within which a drag scrolls the pages. */
const EDGE = 16;

/** Tracks the pointer from a press to the end of the gesture, including outside the window. Then calls `onEnd`. */
export function followGesture(press: MouseEvent, gesture: PointerGesture, onEnd: () => void): void {
  const run = (step: "move" | "click" | "drop") => (event: MouseEvent) => {
    const hit = gesture[step] && hitTargetAt(event);
    if (hit) gesture[step]?.(hit);
  };
  const returnToPlace = documentFocus.rememberScrollPosition();
  const ended = trackPointerDrag(press, {
    move: run("move"),
    click: run("click"),
    drop: run("drop"),
    cancel: (release) => {
      gesture.cancel?.(release);
      // The pages may have scrolled while the pointer was leaving them.
      if (release) returnToPlace();
    },
    target: gesture.movesContent ? viewport.element : undefined,
    scroller: gesture.move && { distanceOutside, scrollBy: (distance) => viewport.scrollBy(distance, "instant") },
  });
  ended.signal.addEventListener("abort", onEnd);
}

function distanceOutside({ clientX, clientY }: MouseEvent) {
  const { x, y } = viewport.element!.getBoundingClientRect();
  const { width, height } = viewport.viewport;
  const beyond = (position: number, length: number) => position - clamp(position, EDGE, length - EDGE);
  return { x: beyond(clientX - x, width), y: beyond(clientY - y, height) };
}
