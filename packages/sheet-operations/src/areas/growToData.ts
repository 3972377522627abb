import type { Range } from "@zorvy/ranges";
import type { Cells, WorksheetNode } from "@zorvy/workbook";

/** A range with all data that touches it, up to blank rows and columns. */
export function growToData({ sheetData }: WorksheetNode, range: Range): Range {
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
