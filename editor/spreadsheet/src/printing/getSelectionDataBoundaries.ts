import { limitRangeToGrid, type Range } from "@zorvy/ranges";
import type { WorksheetNode } from "@zorvy/workbook";

/**
 * Returns the cells of a selected range to print. Whole columns end with the last row that has contents, and whole rows
 * with the last column. If a drawing is selected, returns the used range of the sheet. Returns `undefined` if there are
 * no cells to print.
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
