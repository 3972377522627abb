import { limitRangeToGrid, MAX_ROWS, type Range } from "@zorvy/ranges";
import { hasData } from "@zorvy/sheet-operations";
import type { WorksheetNode } from "@zorvy/workbook";

/** The next row below a range that has nothing in its columns. Nothing at the end of the sheet. */
export function blankRowBelow({ sheetData }: WorksheetNode, range: Range): Range | undefined {
  const [, left, bottom, right] = limitRangeToGrid(range);
  for (let row = bottom + 1; row < MAX_ROWS; row++) {
    const below: Range = [row, left, row, right];
    if (!sheetData.rowProperties(row)?.hidden && !hasData(sheetData, below)) return below;
  }
}
