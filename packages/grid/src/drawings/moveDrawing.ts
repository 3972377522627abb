import type { Point } from "@zorvy/graphics";
import type { Pane } from "../geometry/layOutPanes.ts";
import { paneOfDrawing } from "./DrawingsLayer.ts";
import type { DrawingItem } from "./drawingItemsOf.ts";
import { boundingBoxOf, type RotatedRect } from "./RotatedRect.ts";

/** Pixels of a dragged drawing that stay visible, or two thirds of a small one. */
const MAX_VISIBLE_EDGE = 100;

/** The state of a drag. */
export interface DrawingMove {
  /** The point of the sheet where the drag began. */
  readonly start: Point;
  /** The current point on the screen. */
  readonly pointer: Point;
  readonly panes: readonly Pane[];
  readonly zoom: number;
  /** The top left corner of the cells, which limits the movement. */
  readonly corner: Point;
}

/**
 * Returns the position of a dragged drawing. Over frozen cells, it becomes frozen if the pointer is there, or if it was
 * frozen before. Otherwise it is on the cells that are scrolled under them.
 */
export function moveDrawing(item: DrawingItem, { start, pointer, panes, zoom, corner }: DrawingMove): RotatedRect {
  const [own, frozen, scrolled] = [paneOfDrawing(item, panes), panes[0]!, panes.at(-1)!];
  const box = boundingBoxOf(item.position);
  const place = (axis: "x" | "y", side: "width" | "height") => {
    const kept = Math.min((box[side] * 2) / 3, MAX_VISIBLE_EDGE);
    const frozenLength = (scrolled[axis] - frozen[axis]) / zoom;
    // Coordinates are relative to the first cells that scroll.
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

/** Returns the position of a drawing after a step with the arrow keys, which can move it out of view. */
export function nudgeDrawing(base: RotatedRect, step: Point, corner: Point): RotatedRect {
  const { x, y } = boundingBoxOf(base);
  return placeBox(base, { x: Math.max(x + step.x, corner.x), y: Math.max(y + step.y, corner.y) });
}

/** Moves a drawing so that its upright bounding box begins at a point. */
function placeBox(base: RotatedRect, { x, y }: Point): RotatedRect {
  const box = boundingBoxOf(base);
  return { ...base, x: base.x + x - box.x, y: base.y + y - box.y };
}
