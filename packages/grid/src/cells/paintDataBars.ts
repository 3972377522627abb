import { type DrawingContext, fillBox } from "@zorvy/graphics";
import type { SeenCells } from "./SeenCells.ts";

/** Between a bar and the lines of its cell. */
const MARGIN = 1;

/** Paints the bars that conditional formats put behind values. */
export function paintDataBars(context: DrawingContext, cells: SeenCells, pixelSize: number): void {
  cells.eachBox((row, col, { x, y, width, height }) => {
    const bar = cells.view.conditionAt?.(row, col)?.bar;
    if (!bar) return;
    const room = width - pixelSize - 2 * MARGIN;
    const length = (bar.to - bar.from) * room;
    fillBox(context, bar.color, x + MARGIN + bar.from * room, y + MARGIN, length, height - pixelSize - 2 * MARGIN);
  });
}
