import type { DrawingPlacement } from "@zorvy/sheet-operations";
import type { SheetGeometry } from "../geometry/SheetGeometry.ts";
import { isOnSide } from "./drawingItemsOf.ts";
import type { RotatedRect } from "./RotatedRect.ts";

/** What the anchor of a drawing has to say so that it lies at a place of the sheet. */
export function placementOf(position: RotatedRect, { cs, rs }: SheetGeometry): DrawingPlacement {
  const { x, y, width, height, angle } = position;
  const markerAt = (left: number, top: number) => {
    const [col, row] = [Math.max(cs.indexAt(left), 0), Math.max(rs.indexAt(top), 0)];
    return { col, colOff: Math.max(left - cs.at(col), 0), row, rowOff: Math.max(top - rs.at(row), 0) };
  };
  // Its cells are those that it takes up as it lies.
  const [wide, high] = isOnSide(angle) ? [height, width] : [width, height];
  const [left, top] = [x + (width - wide) / 2, y + (height - high) / 2];
  return {
    from: markerAt(x, y),
    cells: { from: markerAt(left, top), to: markerAt(left + wide, top + high) },
    offset: { x: x - cs.at(0), y: y - rs.at(0) },
    width,
    height,
    angle,
  };
}
