import { containsCell, containsRange, intersectRanges, lastRowOrColumn, type Range, ShiftAxis } from "@zorvy/ranges";
import type { Cells, WorksheetNode } from "@zorvy/workbook";

/**
 * Returns the data region around a range: all data that touches it. If there are only empty cells next to the range, as
 * in a sparse column, returns the region of other cells in its first row that contains it.
 */
export function growToData({ sheetData }: WorksheetNode, range: Range): Range {
  const regions = [growToAdjacentData(sheetData, range)];
  const [own] = regions as [Range];
  let found: Range | undefined;
  sheetData.walk([range[0], 0, range[0], lastRowOrColumn(ShiftAxis.X)], (row, col) => {
    if (sheetData.isFormatOnlyAt(row, col) || regions.some((region) => containsCell(region, row, col))) return false;
    const region = growToAdjacentData(sheetData, [row, col, row, col]);
    regions.push(region);
    if (containsRange(region, own)) found = region;
    return !!found;
  });
  return found ?? own;
}

/**
 * Returns all data that touches a range, up to empty rows and columns. A column belongs to the region only if its data
 * touches other data of the region. Otherwise a remark next to one table would connect it to a remark next to another
 * table.
 */
export function growToAdjacentData(sheetData: Cells, range: Range): Range {
  let [top, left, bottom, right] = range;
  const used = sheetData.usedArea ?? range;
  const touches = (col: number, edge: number) => {
    let isFound = false;
    sheetData.walk([Math.max(top - 1, 0), col, bottom + 1, col], (row) => {
      if (sheetData.isFormatOnlyAt(row, col)) return false;
      const near: Range = [Math.max(row - 1, top), edge, Math.min(row + 1, bottom), edge];
      isFound = !!intersectRanges(near, range) || hasData(sheetData, near);
      return isFound;
    });
    return isFound;
  };
  for (;;) {
    if (bottom < used[2] && hasData(sheetData, [bottom + 1, left, bottom + 1, right])) bottom++;
    else if (top > 0 && hasData(sheetData, [top - 1, left, top - 1, right])) top--;
    else if (left > 0 && touches(left - 1, left)) left--;
    else if (right < used[3] && touches(right + 1, right)) right++;
    else return [top, left, bottom, right];
  }
}

/** Whether any cell of a range has a value or a formula. */
export function hasData(cells: Cells, range: Range): boolean {
  let has = false;
  cells.walk(range, (row, col) => (has = !cells.isFormatOnlyAt(row, col)));
  return has;
}
