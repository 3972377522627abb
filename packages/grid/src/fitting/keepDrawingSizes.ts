import type { Point } from "@zorvy/graphics";
import { defaultCellFont, type InstructionContext, updateFixedAnchors } from "@zorvy/sheet-operations";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { markerPosition } from "../drawings/drawingItemsOf.ts";
import { toMarker } from "../drawings/toDrawingPlacement.ts";
import { fontUnitsOf } from "../geometry/fontUnitsOf.ts";
import { columnOffsets, rowOffsets, type SheetGeometry } from "../geometry/SheetGeometry.ts";

/** In pixels, for rounding errors. */
const TOLERANCE = 0.01;

type Corner = Parameters<typeof markerPosition>[0];

/**
 * Restores the size of drawings that don't resize with cells, after an edit has resized, hidden or shown rows or
 * columns. Their anchors store the cells of both corners, so the second corner has to be moved.
 */
export function keepDrawingSizes(context: InstructionContext, sheet: number): void {
  let geometries: SheetGeometry[] | undefined;
  updateFixedAnchors(context, sheet, (corners, isAbsolute) => {
    geometries ??= [context.before, context.model].map((model) => geometryOf(model, sheet));
    const [old, next] = geometries as [SheetGeometry, SheetGeometry];
    const [from, to] = [corners.slice(0, 4), corners.slice(4)] as unknown as [Corner, Corner];
    const [start, end] = [markerPosition(from, old), markerPosition(to, old)];
    const { x, y } = isAbsolute ? start : markerPosition(from, next);
    const size = { width: end.x - start.x, height: end.y - start.y };
    return [...cornerAt({ x, y }, from, next), ...cornerAt({ x: x + size.width, y: y + size.height }, to, next)];
  });
}

/** Returns the anchor corner for a point, or `corner` itself if it is already there. */
function cornerAt(point: Point, corner: Corner, geometry: SheetGeometry): Corner {
  const { x, y } = markerPosition(corner, geometry);
  if (Math.abs(x - point.x) < TOLERANCE && Math.abs(y - point.y) < TOLERANCE) return corner;
  const { col, colOff, row, rowOff } = toMarker(point, geometry);
  return [col, colOff, row, rowOff];
}

function geometryOf(model: SpreadsheetModel, sheet: number): SheetGeometry {
  const worksheet = model.worksheet[sheet]!;
  const units = fontUnitsOf(defaultCellFont(model.styleSheet));
  return {
    cs: columnOffsets(worksheet, units, 0),
    rs: rowOffsets(worksheet.sheetData, worksheet.sheetFormatPr, units),
  };
}
