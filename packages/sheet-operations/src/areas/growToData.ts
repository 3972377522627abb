import { containsCell, containsRange, lastLine, type Range, ShiftAxis } from "@zorvy/ranges";
import type { Cells, WorksheetNode } from "@zorvy/workbook";

/**
 * The data region around a range: all data that touches it. If there are only empty cells next to the range, as in a
 * thinly filled column, this is the region of other cells in its first row that contains it.
 */
export function growToData({ sheetData }: WorksheetNode, range: Range): Range {
  const regions = [growToTouching(sheetData, range)];
  const [own] = regions as [Range];
  let found: Range | undefined;
  sheetData.walk([range[0], 0, range[0], lastLine(ShiftAxis.X)], (row, col) => {
    if (sheetData.isBareAt(row, col) || regions.some((region) => containsCell(region, row, col))) return false;
    const region = growToTouching(sheetData, [row, col, row, col]);
    regions.push(region);
    if (containsRange(region, own)) found = region;
    return !!found;
  });
  return found ?? own;
}

/** All data that touches a range, up to empty rows and columns. */
export function growToTouching(sheetData: Cells, range: Range): Range {
  let [top, left, bottom, right] = range;
  const used = sheetData.usedArea ?? range;
  const isFilled = (line: Range) => hasData(sheetData, line);
  for (;;) {
    const [above, before, below, behind] = [Math.max(top - 1, 0), Math.max(left - 1, 0), bottom + 1, right + 1];
    if (below <= used[2] && isFilled([below, before, below, behind])) bottom = below;
    else if (top > 0 && isFilled([above, before, above, behind])) top = above;
    else if (left > 0 && isFilled([above, before, below, before])) left = before;
    else if (behind <= used[3] && isFilled([above, behind, below, behind])) right = behind;
    else return [top, left, bottom, right];
  }
}

/** Whether any cell of a range has a value or a formula. */
export function hasData(cells: Cells, range: Range): boolean {
  let has = false;
  cells.walk(range, (row, col) => (has = !cells.isBareAt(row, col)));
  return has;
}
