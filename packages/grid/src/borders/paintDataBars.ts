/*
 * Draws data bars in two passes: first the unmerged cells, then each merged range once across its
 * whole area. Both passes give boxes relative to the origin of the view.
 */
import { type Box, type DrawingContext, fillBox } from "@zorvy/graphics";
import type { DataBar } from "@zorvy/sheet-operations";
import type { SeenCells } from "../cells/SeenCells.ts";
import { getRangeRect } from "../geometry/getRangeRect.ts";

/** Between a bar and the lines of its cell. */
const MARGIN = 1;

/** Paints the bars that conditional formats put behind values. */
export function paintDataBars(context: DrawingContext, cells: SeenCells, pixelSize: number): void {
  const { rows, columns, merges, view } = cells;
  const paint = ({ from, to, color }: DataBar, { x, y, width, height }: Box) => {
    // With a width of 100 and a pixel size of 1, 97 remain. A bar from 0.25 to 0.75 then starts
    // 25.25 from the left edge and is 48.5 wide.
    const room = width - pixelSize - 2 * MARGIN;
    fillBox(context, color, x + MARGIN + from * room, y + MARGIN, (to - from) * room, height - pixelSize - 2 * MARGIN);
  };
  for (const [row, rowIndex] of rows.indexes.entries()) {
    for (const [column, col] of columns.indexes.entries()) {
      const bar = cells.isMerged(row, column) ? undefined : view.conditionAt?.(rowIndex, col)?.bar;
      const [x, y] = [columns.edges[column]!, rows.edges[row]!];
      if (bar) paint(bar, { x, y, width: columns.edges[column + 1]! - x, height: rows.edges[row + 1]! - y });
    }
  }
  for (const { range } of merges) {
    // The first cell decides for the whole range, even if it is scrolled out of view.
    const bar = view.conditionAt?.(range[0], range[1])?.bar;
    const { x, y, ...size } = getRangeRect(range, view.geometry);
    if (bar) paint(bar, { ...size, x: x - view.origin.x, y: y - view.origin.y });
  }
}
