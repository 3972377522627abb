import { type RangePath, rangeOf } from "@zorvy/ranges";
import { CellStore, type SpreadsheetModel, type WorksheetNode } from "@zorvy/workbook";

/**
 * Whether ranges have the same values and hidden cells in two states of a workbook. Cheap for parts that both states
 * share.
 */
export function areCellsUnchanged(
  before: SpreadsheetModel,
  after: SpreadsheetModel,
  paths: readonly RangePath[],
): boolean {
  return paths.every((path) => {
    const [old, next] = [before.worksheet[path[0]], after.worksheet[path[0]]];
    if (old === next) return true;
    if (!old || !next || !areHiddenLinesUnchanged(old, next)) return false;
    if (old.sheetData === next.sheetData) return true;
    return old.sheetData.slice(rangeOf(path)).equals(next.sheetData.slice(rangeOf(path)));
  });
}

/** Whether certainly no row or column of a sheet was hidden or shown between two of its states. */
export function areHiddenLinesUnchanged(before: WorksheetNode | undefined, after: WorksheetNode | undefined): boolean {
  if (!before || !after || before.cols !== after.cols) return before === after;
  return CellStore.partsOf(before.sheetData).rows === CellStore.partsOf(after.sheetData).rows;
}
