import { limitRangeToGrid, type Range } from "@zorvy/ranges";
import type { WorksheetNode } from "@zorvy/workbook";

/**
 * The cells to print of a selected range: whole columns end with their last row that has something, and whole rows with
 * their last column. With a drawing selected, all cells of the sheet are meant. Nothing where there is none.
 */
export function getSelectionDataBoundaries(
  { sheetData }: WorksheetNode,
  selection: Range,
  isDrawingSelected: boolean,
): Range | undefined {
  const used = sheetData.usedArea;
  if (isDrawingSelected) return used;
  const [top, left, bottom, right] = limitRangeToGrid(selection);
  if (selection[0] >= 0 && selection[1] >= 0) return [top, left, bottom, right];
  let [lastRow, lastColumn] = [-1, -1];
  sheetData.walk([top, left, bottom, right], (row, column) => {
    if (sheetData.isFormatOnlyAt(row, column)) return;
    [lastRow, lastColumn] = [Math.max(lastRow, row), Math.max(lastColumn, column)];
  });
  if (lastRow < 0) return undefined;
  return [top, left, selection[0] < 0 ? lastRow : bottom, selection[1] < 0 ? lastColumn : right];
}
