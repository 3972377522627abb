import type { Box } from "@zorvy/graphics";
import type { Range } from "@zorvy/ranges";
import { getRangeRect } from "./getRangeRect.ts";
import type { Pane } from "./layOutPanes.ts";
import type { SheetGeometry } from "./SheetGeometry.ts";

/**
 * Pixels outside the pane that are kept, so that the edges of a frame stay invisible. Canvases can't paint frames of
 * twenty million pixels.
 */
const MARGIN = 100;

/**
 * Returns the box of a range in a pane, in pixels at zoom 1 from its corner, cut off far outside the pane. Returns
 * `undefined` if the range isn't visible there, or if all its cells are hidden.
 */
export function getPaneRangeRect(
  range: Range,
  geometry: SheetGeometry,
  { origin, width, height }: Pane,
  zoom: number,
): Box | undefined {
  const box = getRangeRect(range, geometry);
  const left = Math.max(box.x - origin.x, -MARGIN);
  const top = Math.max(box.y - origin.y, -MARGIN);
  const right = Math.min(box.x + box.width - origin.x, width / zoom + MARGIN);
  const bottom = Math.min(box.y + box.height - origin.y, height / zoom + MARGIN);
  const isSeen = right >= 0 && bottom >= 0 && left <= width / zoom && top <= height / zoom;
  if (!isSeen || !box.width || !box.height) return undefined;
  return { x: left, y: top, width: right - left, height: bottom - top };
}
