import type { Range } from "@zorvy/ranges";
import { CellKind, type Cells } from "@zorvy/workbook";

/** Whether a range contains values or formulas, not just formats. */
export function hasContent(cells: Cells, range: Range): boolean {
  let isFound = false;
  cells.walk(range, (row, col) => {
    isFound = cells.kindAt(row, col) !== CellKind.Blank || !!cells.formulaAt(row, col);
    return isFound;
  });
  return isFound;
}
