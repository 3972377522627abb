import type { Point } from "@zorvy/graphics";
import type { Pane } from "../geometry/layOutPanes.ts";
import { paneOfDrawing } from "./DrawingsLayer.ts";
import type { DrawingItem } from "./drawingItemsOf.ts";
import { toUnrotatedPoint } from "./RotatedRect.ts";

/** Converts a point of the screen to the sheet, in the pane of a drawing. */
export function toDrawingPoint(item: DrawingItem, point: Point, panes: readonly Pane[], zoom: number): Point {
  const { x, y, origin } = paneOfDrawing(item, panes);
  return { x: origin.x + (point.x - x) / zoom, y: origin.y + (point.y - y) / zoom };
}

/** Whether frozen cells cover a drawing at a point of the screen. */
export function isCoveredAt(item: DrawingItem, point: Point, panes: readonly Pane[]): boolean {
  const { x, y } = paneOfDrawing(item, panes);
  return point.x < x || point.y < y;
}

/**
 * Returns the topmost drawing at a point of the screen. The selected one has priority, with a margin of
 * `reach` for its handles.
 */
export function findDrawingAtPoint(
  items: readonly DrawingItem[],
  point: Point,
  panes: readonly Pane[],
  zoom: number,
  selected: number | undefined,
  reach: number,
): DrawingItem | undefined {
  const isHit = (item: DrawingItem) => {
    if (isCoveredAt(item, point, panes)) return false;
    const margin = item.anchorIndex === selected ? reach / zoom : 0;
    const { x, y, width, height } = item.position;
    const own = toUnrotatedPoint(toDrawingPoint(item, point, panes, zoom), item.position);
    const [left, top] = [own.x - x, own.y - y];
    return left >= -margin && top >= -margin && left <= width + margin && top <= height + margin;
  };
  const front = items.find(({ anchorIndex }) => anchorIndex === selected);
  if (front && isHit(front)) return front;
  const hits = items.filter(isHit);
  // Frozen drawings cover scrolled ones. The last pane scrolls in both directions.
  const layerOf = (item: DrawingItem) => panes.indexOf(paneOfDrawing(item, panes));
  const uppermost = Math.min(...hits.map(layerOf));
  return hits.findLast((item) => layerOf(item) === uppermost);
}
