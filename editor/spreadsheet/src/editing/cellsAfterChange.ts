import { cellsAfterStep, type EditInstruction, SheetOp } from "@zorvy/instructions";
import {
  containsRange,
  limitRangeToGrid,
  markWholeRowsAndColumns,
  type Range,
  type RangePath,
  rangeOf,
  transformRangeForCut,
} from "@zorvy/ranges";
import type { SpreadsheetModel } from "@zorvy/workbook";
import type { CommittedChange } from "./CommandManager.ts";

/** Whether an instruction only moves cells, by sorting or cutting them, and writes no new contents. */
export function onlyMovesCells(step: EditInstruction): boolean {
  return step.t === SheetOp.UpdateCells && !!(step.movedRows ?? step.cutOptions ?? step.cutBack);
}

/** Returns the address of some cells after a change, or an empty array if they were deleted. */
export function cellsAfterChange(path: RangePath, change: CommittedChange): RangePath[] {
  const after = cellsAfterSteps(path, change.steps);
  return after ? [after] : [];
}

export function cellsAfterSteps(path: RangePath, steps: readonly EditInstruction[]): RangePath | undefined {
  let after: RangePath | null = path;
  for (const step of steps) after &&= rangeAfterCut(after, step) ?? cellsAfterStep(after, step);
  return after ?? undefined;
}

/** Returns the address of a range on its sheet after a change, or `undefined` if it is no longer on that sheet. */
export function rangeAfterChange(sheetId: number, range: Range, change: CommittedChange): Range | undefined {
  const sheetIn = ({ workbook }: SpreadsheetModel) =>
    workbook.sheets.sheet.findIndex((other) => other.sheetId === sheetId);
  const sheet = sheetIn(change.before);
  const [path] = sheet < 0 ? [] : cellsAfterChange([sheet, ...range], change);
  return path && path[0] === sheetIn(change.model) ? rangeOf(path) : undefined;
}

/** Returns the address to which a step has moved some cut cells, if it has moved all of them. */
export function rangeAfterCut(path: RangePath, step: EditInstruction): RangePath | undefined {
  const cut = step.t === SheetOp.UpdateCells ? (step.cutOptions ?? step.cutBack) : undefined;
  if (!cut) return undefined;
  const [cells, srcPath, dstPath] = [limited(path), limited(cut.srcPath), limited(cut.dstPath)];
  if (srcPath[0] !== path[0] || !containsRange(rangeOf(srcPath), rangeOf(cells))) return undefined;
  const moved = transformRangeForCut(cells, { srcPath, dstPath });
  return [moved[0], ...markWholeRowsAndColumns(rangeOf(moved))];
}

function limited([sheet, ...range]: RangePath): RangePath {
  return [sheet, ...limitRangeToGrid(range)];
}
