import { type RangePath, rangeOf } from "@zorvy/ranges";
import { CellStore, type SpreadsheetModel } from "@zorvy/workbook";

/** Whether ranges have the same cells in two states of a workbook, and no others are hidden. Quick for what both share. */
export function readsSameCells(
  before: SpreadsheetModel,
  after: SpreadsheetModel,
  paths: readonly RangePath[],
): boolean {
  return paths.every((path) => {
    const [old, next] = [before.worksheet[path[0]], after.worksheet[path[0]]];
    if (old === next) return true;
    if (!old || !next || old.cols !== next.cols) return false;
    if (old.sheetData === next.sheetData) return true;
    const hasSameRows = CellStore.partsOf(old.sheetData).rows === CellStore.partsOf(next.sheetData).rows;
    return hasSameRows && old.sheetData.slice(rangeOf(path)).equals(next.sheetData.slice(rangeOf(path)));
  });
}
