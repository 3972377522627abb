import { pixelsToPoints } from "@zorvy/graphics";
import { fitColumnWidthsToContent } from "@zorvy/grid";
import type { Span } from "@zorvy/ranges";
import { fitRowHeights, type InstructionContext, setColumnWidth, setRowHeight } from "@zorvy/sheet-operations";
import { fitGrownRows } from "../editing/fitGrownRows.ts";
import { gridDataStore } from "../grid/GridDataStore.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";

export type LineType = "column" | "row";

/** Gives rows or columns of the active sheet a size, in pixels. */
export function setLineSizes(context: InstructionContext, type: LineType, span: Span, size: number): void {
  const sheet = sheetsStore.activeSheetIndex;
  if (type === "column") {
    setColumnWidth(context, sheet, span, gridDataStore.toColumnWidth(size));
    fitGrownRows(context, [sheet, -1, span[0], -1, span[1]]);
  } else setRowHeight(context, sheet, span, pixelsToPoints(size));
}

/** Makes rows or columns of the active sheet as large as their contents need. */
export function fitLines(context: InstructionContext, type: LineType, [first, last]: Span): void {
  const sheet = sheetsStore.activeSheetIndex;
  if (type === "column") {
    fitColumnWidthsToContent(context, sheet, [first, last]);
    fitGrownRows(context, [sheet, -1, first, -1, last]);
  } else fitRowHeights(context, [sheet, first, -1, last, -1], true);
}
