import { type DrawingContext, snapToPixel } from "@zorvy/graphics";
import { gridColors } from "../scene/gridColors.ts";
import type { VisibleCells } from "./VisibleCells.ts";

/** Paints the grid lines. Each is the last pixel of the cell before it. */
export function paintGridLines(context: DrawingContext, cells: VisibleCells, pixelSize: number): void {
  const [rows, columns] = [cells.rows.indexes.length, cells.columns.indexes.length];
  const xs = cells.columns.edges.map((edge) => snapToPixel(edge, pixelSize) - pixelSize);
  const ys = cells.rows.edges.map((edge) => snapToPixel(edge, pixelSize) - pixelSize);
  const width = pixelSize || 0.5;
  // On a screen, the first line belongs to the cells outside the view.
  const start = cells.view.isPaper ? 0 : 1;
  context.fillStyle = gridColors.DEFAULT_GRID_COLOR;
  for (let column = start; column <= columns; column++) {
    eachRun(
      rows,
      (row) => column < columns && (cells.isJoinedLeft(row, column) || cells.hasOverflowAtLeft(row, column)),
      (first, end) => context.fillRect(xs[column]!, ys[first]!, width, ys[end]! - ys[first]!),
    );
  }
  for (let row = start; row <= rows; row++) {
    eachRun(
      columns,
      (column) => row < rows && cells.isJoinedTop(row, column),
      (first, end) => context.fillRect(xs[first]!, ys[row]!, xs[end]! - xs[first]! + width, width),
    );
  }
}

/** Calls `run` for each range of consecutive indexes that aren't left out. */
function eachRun(count: number, isLeftOut: (at: number) => boolean, run: (first: number, end: number) => void): void {
  let first = 0;
  for (let at = 0; at <= count; at++) {
    if (at < count && !isLeftOut(at)) continue;
    if (at > first) run(first, at);
    first = at + 1;
  }
}
