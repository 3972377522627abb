import { cellsAfterStep, SheetOp } from "@zorvy/instructions";
import {
  type CellShift,
  limitRangeToGrid,
  otherAxis,
  type RangePath,
  rangeOf,
  spanOf,
  splitsRange,
  withSpan,
} from "@zorvy/ranges";
import type { SpreadsheetModel } from "@zorvy/workbook";
import type { CommittedChange } from "./CommandManager.ts";

/**
 * Returns a change adjusted to cells that belong together, such as a whole row. If a shift would move only some of
 * them, it moves either all or none: `movesAll` decides by the share of the filled cells that moves.
 */
export function adjustPartialShifts(
  path: RangePath,
  change: CommittedChange,
  movesAll: (share: number) => boolean,
): CommittedChange {
  let at = path;
  let isSame = true;
  const steps = change.steps.flatMap((step) => {
    const isTorn = (step.t === SheetOp.InsertCells || step.t === SheetOp.DeleteCells) && splitsRange(at, step);
    if (isTorn) isSame = false;
    if (isTorn && !movesAll(shareMoved(change.before, path, step))) return [];
    const whole = isTorn ? { ...step, path: coverOf(at, step) } : step;
    at = cellsAfterStep(at, whole) ?? at;
    return whole;
  });
  return isSame ? change : { ...change, steps };
}

/** Returns the number of cells in a range with a value or a formula. */
export function countFilled({ worksheet }: SpreadsheetModel, path: RangePath): number {
  const { sheetData } = worksheet[path[0]]!;
  let count = 0;
  sheetData.walk(limitRangeToGrid(rangeOf(path)), (row, col) => {
    if (!sheetData.isFormatOnlyAt(row, col)) count++;
  });
  return count;
}

/**
 * Returns the share of the filled cells in a range that a shift moves. If the range is empty, the cells between it and
 * the shift count.
 */
function shareMoved(model: SpreadsheetModel, path: RangePath, shift: CellShift): number {
  const [first, last] = spanOf(path, shift.md);
  const across = otherAxis(shift.md);
  for (const start of [first, Math.min(first, spanOf(shift.path, shift.md)[0])]) {
    const area = withSpan(path, shift.md, [start, last]);
    const count = countFilled(model, area);
    if (count) return countFilled(model, withSpan(area, across, spanOf(shift.path, across))) / count;
  }
  return 0;
}

/** Extends the range of a shift to all rows or columns of `path`. */
function coverOf(path: RangePath, { path: band, md }: CellShift): RangePath {
  const across = otherAxis(md);
  const [[first, last], [start, end]] = [spanOf(path, across), spanOf(band, across)];
  return withSpan(band, across, [Math.min(first, start), Math.max(last, end)]);
}
