import type { Box, Point } from "@zorvy/graphics";
import { clamp } from "@zorvy/utils";
import { boundingBoxOf, type RotatedRect } from "./RotatedRect.ts";

/** So much of a drawing stays in sight while it is dragged, or two thirds of a small one. */
const MOST_KEPT = 100;

/** A drawing after it was dragged by a distance. `seen` is what the window shows, and `corner` where the cells begin. */
export function moveDrawing(base: RotatedRect, distance: Point, seen: Box, corner: Point): RotatedRect {
  const box = boundingBoxOf(base);
  const place = (at: number, length: number, start: number, extent: number, least: number) => {
    const kept = Math.min((length * 2) / 3, MOST_KEPT);
    return clamp(at, Math.max(least, start - length + kept), Math.max(least, start + extent - kept));
  };
  const x = place(box.x + distance.x, box.width, seen.x, seen.width, corner.x);
  const y = place(box.y + distance.y, box.height, seen.y, seen.height, corner.y);
  return { ...base, x: base.x + x - box.x, y: base.y + y - box.y };
}

/** A drawing after a step of the arrow keys, which may take it out of sight. */
export function nudgeDrawing(base: RotatedRect, step: Point, corner: Point): RotatedRect {
  return { ...base, x: Math.max(base.x + step.x, corner.x), y: Math.max(base.y + step.y, corner.y) };
}
