import { type CellPath, MAX_COLUMNS } from "@zorvy/ranges";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { mergeIndexOf } from "../merges/mergeIndexOf.ts";
import { cellFormatAt } from "../styles/cellFormat.ts";
import { columnAt } from "./lines.ts";

/** What only a page can say of cells, as it has the fonts. All sizes are pixels at zoom 1. */
export interface CellMeasurer {
  columnWidth(sheet: number, col: number): number;
  /** The height of a cell's text: as one line, or broken into lines of a width. An empty cell has a line in its font. */
  textHeight(model: SpreadsheetModel, cell: CellPath, width: number | undefined): number;
}

const NARROWEST = 7;
/** The line between two rows, and a little room. */
const PADDING = 3;

/**
 * The height in pixels that the cells of a row need, or 0 for a row without any. A merged range makes no row higher, and neither
 * does a hidden column.
 */
export function fitRowHeightForCells(
  model: SpreadsheetModel,
  sheet: number,
  row: number,
  measurer: CellMeasurer,
): number {
  const worksheet = model.worksheet[sheet]!;
  const merges = mergeIndexOf(worksheet);
  let highest = 0;
  worksheet.sheetData.walk([row, 0, row, MAX_COLUMNS - 1], (_, col) => {
    if (columnAt(worksheet, col)?.hidden || merges.at(row, col)) return;
    const cell = [sheet, row, col] as const;
    const { wrapText } = cellFormatAt(model, cell).alignment;
    const width = wrapText ? Math.max(measurer.columnWidth(sheet, col), NARROWEST) - 1 : undefined;
    highest = Math.max(highest, measurer.textHeight(model, cell, width) + PADDING);
  });
  return highest;
}
