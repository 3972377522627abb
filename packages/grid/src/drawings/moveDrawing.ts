import type { Point } from "@zorvy/graphics";
import type { Pane } from "../geometry/layOutPanes.ts";
import { paneOfDrawing } from "./DrawingsLayer.ts";
import type { DrawingItem } from "./drawingItemsOf.ts";
import { boundingBoxOf, type RotatedRect } from "./RotatedRect.ts";

/** So much of a drawing stays in sight while it is dragged, or two thirds of a small one. */
const MOST_KEPT = 100;

/** Where the pointer has dragged a drawing to. */
export interface DrawingMove {
  /** The point of the sheet at which the drawing was taken, as it lay then. */
  readonly start: Point;
  /** On the screen. */
  readonly pointer: Point;
  readonly panes: readonly Pane[];
  readonly zoom: number;
  /** The top left corner of the cells, which a drawing doesn't leave. */
  readonly corner: Point;
}

/**
 * A drawing on the cells that it was dragged to. Over frozen cells it lies on these if the pointer is there, or if it
 * was frozen before. Otherwise it lies on the cells that have scrolled away under them.
 */
export function moveDrawing(item: DrawingItem, { start, pointer, panes, zoom, corner }: DrawingMove): RotatedRect {
  const [own, frozen, scrolled] = [paneOfDrawing(item, panes), panes[0]!, panes.at(-1)!];
  const box = boundingBoxOf(item.position);
  const place = (axis: "x" | "y", side: "width" | "height") => {
    const kept = Math.min((box[side] * 2) / 3, MOST_KEPT);
    const frozenLength = (scrolled[axis] - frozen[axis]) / zoom;
    // All places count from the first cells that scroll, as they are seen.
    const wanted = (pointer[axis] - scrolled[axis]) / zoom - (start[axis] - box[axis]);
    const seen = Math.min(wanted, scrolled[side] / zoom - kept);
    const isScrolled = scrolled.origin[axis] - frozen.origin[axis] - frozenLength >= 1;
    const isFrozen = Math.min(pointer[axis], own[axis]) < scrolled[axis] || !isScrolled;
    return frozenLength && seen < 0 && isFrozen
      ? frozen.origin[axis] + Math.max(seen + frozenLength, 0)
      : Math.max(scrolled.origin[axis] + Math.max(seen, kept - box[side]), corner[axis]);
  };
  return placeBox(item.position, { x: place("x", "width"), y: place("y", "height") });
}

/** A drawing after a step of the arrow keys, which may take it out of sight. */
export function nudgeDrawing(base: RotatedRect, step: Point, corner: Point): RotatedRect {
  const { x, y } = boundingBoxOf(base);
  return placeBox(base, { x: Math.max(x + step.x, corner.x), y: Math.max(y + step.y, corner.y) });
}

/** Moves a drawing so that the upright box around it begins at a point. */
function placeBox(base: RotatedRect, { x, y }: Point): RotatedRect {
  const box = boundingBoxOf(base);
  return { ...base, x: base.x + x - box.x, y: base.y + y - box.y };
}
