import { pixelsToPoints } from "@zorvy/graphics";
import { fitColumnWidthsToContent } from "@zorvy/grid";
import type { Span } from "@zorvy/ranges";
import { type InstructionContext, resetRowHeight, setColumnWidth, setRowHeight } from "@zorvy/sheet-operations";
import { gridDataStore } from "../grid/GridDataStore.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";

export type RowOrColumn = "column" | "row";

/** Sets the size of rows or columns of the active sheet, in pixels. */
export function setLineSizes(context: InstructionContext, type: RowOrColumn, span: Span, size: number): void {
  const sheet = sheetsStore.activeSheetIndex;
  if (type === "column") setColumnWidth(context, sheet, span, gridDataStore.toColumnWidth(size));
  else setRowHeight(context, sheet, span, pixelsToPoints(size));
}

/** Fits rows or columns of the active sheet to their contents. */
export function fitLines(context: InstructionContext, type: RowOrColumn, span: Span): void {
  const sheet = sheetsStore.activeSheetIndex;
  if (type === "column") fitColumnWidthsToContent(context, sheet, span);
  else resetRowHeight(context, sheet, span);
}
