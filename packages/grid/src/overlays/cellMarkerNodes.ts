import { type Box, type DrawingContext, snapToPixel } from "@zorvy/graphics";
import type { Range } from "@zorvy/ranges";
import { commentIndexOf, mergeIndexOf, noteIndexOf } from "@zorvy/sheet-operations";
import type { WorksheetNode } from "@zorvy/workbook";
import { getPaneRangeRect } from "../geometry/getPaneRangeRect.ts";
import type { Pane } from "../geometry/layOutPanes.ts";
import type { SheetGeometry } from "../geometry/SheetGeometry.ts";
import { gridColors } from "../scene/gridColors.ts";
import type { SceneNode } from "../scene/SceneGraph.ts";

const SIZE = 7;
const Z_INDEX = 60;

interface MarkedSheet {
  readonly worksheet: WorksheetNode;
  readonly geometry: SheetGeometry;
  readonly zoom: number;
  /** Returns the cells of a range that contain errors. */
  errorsIn(range: Range): readonly Range[];
}

/**
 * Returns the markers in the corners of cells: on the left for errors, and on the right for notes and unresolved
 * comments. If a cell has both, both are red.
 */
export function cellMarkerNodes(sheet: MarkedSheet, pane: Pane): SceneNode[] {
  const { worksheet, geometry, zoom } = sheet;
  const merges = mergeIndexOf(worksheet);
  const nodeOf = (cell: Range, side: "left" | "right", color: string): SceneNode[] => {
    const box = getPaneRangeRect(merges.at(cell[0], cell[1])?.range ?? cell, geometry, pane, zoom);
    return box ? [{ ...box, zIndex: Z_INDEX, renderer: (context) => paintCorner(context, box, side, color) }] : [];
  };
  const wrong = new Map(sheet.errorsIn(pane.range).map((cell) => [cell.join(), cell]));
  const threads = commentIndexOf(worksheet);
  const noted = [...noteIndexOf(worksheet).search(pane.range), ...threads.search(pane.range)];
  // A thread of comments also has a note, for programs that don't support threads.
  const isOpen = ([row, column]: Range) => !threads.at(row, column)?.root.done;
  const commented = new Map(noted.flatMap(({ cell }) => (cell && isOpen(cell) ? [[cell.join(), cell]] : [])));
  return [
    ...[...wrong.values()].flatMap((cell) => nodeOf(cell, "left", gridColors.ERROR_COLOR)),
    ...[...commented].flatMap(([key, cell]) =>
      nodeOf(cell, "right", wrong.has(key) ? gridColors.ERROR_COLOR : gridColors.COMMENT_COLOR),
    ),
  ];
}

function paintCorner(context: DrawingContext, { x, y, width }: Box, side: "left" | "right", color: string): void {
  const { pixelSize } = context;
  // The last pixel of a cell belongs to the grid line.
  const [edge, top] = [snapToPixel(side === "left" ? x : x + width - pixelSize, pixelSize), snapToPixel(y, pixelSize)];
  const size = Math.min(SIZE, width / 2);
  context.beginPath();
  context.moveTo(side === "left" ? edge + size : edge - size, top);
  context.lineTo(edge, top);
  context.lineTo(edge, top + size);
  context.closePath();
  context.fillStyle = color;
  context.fill();
}
