import { type Box, type DrawingContext, snap } from "@zorvy/graphics";
import { commentIndexOf, mergeIndexOf, noteIndexOf } from "@zorvy/sheet-operations";
import { CellKind, type WorksheetNode } from "@zorvy/workbook";
import { getPaneRangeRect } from "../geometry/getPaneRangeRect.ts";
import type { Pane } from "../geometry/layOutPanes.ts";
import type { SheetGeometry } from "../geometry/SheetGeometry.ts";
import { gridColors } from "../scene/gridColors.ts";
import type { SceneNode } from "../scene/SceneGraph.ts";

const SIZE = 7;
const Z_INDEX = 60;

/** The corners of cells that have a comment or a note. Where the cell has an error too, the corner says so. */
export function commentMarkerNodes(
  worksheet: WorksheetNode,
  geometry: SheetGeometry,
  zoom: number,
  pane: Pane,
): SceneNode[] {
  const { sheetData } = worksheet;
  const cells = [...noteIndexOf(worksheet).search(pane.range), ...commentIndexOf(worksheet).search(pane.range)];
  const seen = new Set<string>();
  return cells.flatMap(({ cell }): SceneNode[] => {
    if (!cell || seen.has(cell.join())) return [];
    seen.add(cell.join());
    const [row, column] = cell;
    const box = getPaneRangeRect(mergeIndexOf(worksheet).at(row, column)?.range ?? cell, geometry, pane, zoom);
    if (!box) return [];
    const hasError = sheetData.kindAt(row, column) === CellKind.Error;
    const color = hasError ? gridColors.COMMENT_ERROR_COLOR : gridColors.COMMENT_COLOR;
    return [{ ...box, zIndex: Z_INDEX, renderer: (context) => paintCorner(context, box, color) }];
  });
}

function paintCorner(context: DrawingContext, { x, y, width }: Box, color: string): void {
  const { pixelSize } = context;
  // The last pixel of a cell is its line.
  const [right, top] = [snap(x + width, pixelSize) - pixelSize, snap(y, pixelSize)];
  const size = Math.min(SIZE, width / 2);
  context.beginPath();
  context.moveTo(right - size, top);
  context.lineTo(right, top);
  context.lineTo(right, top + size);
  context.closePath();
  context.fillStyle = color;
  context.fill();
}
