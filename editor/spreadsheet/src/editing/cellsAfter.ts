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

/**
 * Whether an instruction only puts cells elsewhere, by sorting or cutting them. Nobody has written what stands in them
 * with it.
 */
export function rearranges(step: EditInstruction): boolean {
  return step.t === SheetOp.UpdateCells && !!(step.movedRows ?? step.cutOptions ?? step.cutBack);
}

/** Where some cells are after a change: nowhere if they are gone. */
export function cellsAfter(path: RangePath, change: CommittedChange): RangePath[] {
  const after = cellsAfterSteps(path, change.steps);
  return after ? [after] : [];
}

export function cellsAfterSteps(path: RangePath, steps: readonly EditInstruction[]): RangePath | undefined {
  let after: RangePath | null = path;
  for (const step of steps) after &&= placeAfterCut(after, step) ?? cellsAfterStep(after, step);
  return after ?? undefined;
}

/** Where a range of a sheet is on it after a change. Nothing if it is gone from there. */
export function rangeAfter(sheetId: number, range: Range, change: CommittedChange): Range | undefined {
  const sheetIn = ({ workbook }: SpreadsheetModel) =>
    workbook.sheets.sheet.findIndex((other) => other.sheetId === sheetId);
  const sheet = sheetIn(change.before);
  const [path] = sheet < 0 ? [] : cellsAfter([sheet, ...range], change);
  return path && path[0] === sheetIn(change.model) ? rangeOf(path) : undefined;
}

/** Where some cells have been pasted that a step has cut, all of them together. */
export function placeAfterCut(path: RangePath, step: EditInstruction): RangePath | undefined {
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
