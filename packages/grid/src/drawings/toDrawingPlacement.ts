import type { Point } from "@zorvy/graphics";
import type { DrawingPlacement } from "@zorvy/sheet-operations";
import type { SheetGeometry } from "../geometry/SheetGeometry.ts";
import { isRotatedSideways } from "./drawingItemsOf.ts";
import type { RotatedRect } from "./RotatedRect.ts";

/** Returns the data for the anchor of a drawing at this position. */
export function toDrawingPlacement(position: RotatedRect, geometry: SheetGeometry): DrawingPlacement {
  const { x, y, width, height, angle } = position;
  const { cs, rs } = geometry;
  // The anchor refers to the cells that the rotated drawing covers.
  const [wide, high] = isRotatedSideways(angle) ? [height, width] : [width, height];
  const [left, top] = [x + (width - wide) / 2, y + (height - high) / 2];
  return {
    from: toMarker({ x, y }, geometry),
    cells: {
      from: toMarker({ x: left, y: top }, geometry),
      to: toMarker({ x: left + wide, y: top + high }, geometry),
    },
    offset: { x: x - cs.at(0), y: y - rs.at(0) },
    width,
    height,
    angle,
  };
}

/** Returns the cell at a point, and the distance from its corner in pixels. */
export function toMarker({ x, y }: Point, { cs, rs }: SheetGeometry): DrawingPlacement["from"] {
  const [col, row] = [Math.max(cs.indexAt(x), 0), Math.max(rs.indexAt(y), 0)];
  return { col, colOff: Math.max(x - cs.at(col), 0), row, rowOff: Math.max(y - rs.at(row), 0) };
}
