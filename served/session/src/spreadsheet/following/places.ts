import { cellsAfterStep, type EditInstruction, movesCells, SheetOp } from "@zorvy/instructions";
import { intersectRanges, limitRangeToGrid, type Range, type RangePath, rangeOf } from "@zorvy/ranges";
import { type CommittedChange, cellsAfterSteps, rangeAfterCut } from "@zorvy/spreadsheet-editor/shared";
import { isEqual } from "@zorvy/utils";

/** A selection of more ranges would be slow. */
const MAX_PIECES = 200;

/**
 * Returns the position of cells after a change, or their previous position if they have been deleted or moved to
 * another sheet.
 */
export function rangeAfter(path: RangePath, change: CommittedChange): RangePath {
  return change.steps.reduce(placeAfterStep, path);
}

function placeAfterStep(path: RangePath, step: EditInstruction): RangePath {
  const moved = rangeAfterCut(path, step);
  return moved?.[0] === path[0] ? moved : (cellsAfterStep(path, step) ?? path);
}

/**
 * Whether a change has sorted cells into another order, or other cells in between them. Always `false` for whole
 * columns.
 */
export function isSplitBySorting(path: RangePath, change: CommittedChange): boolean {
  let at = path;
  return change.steps.some((step) => {
    const before = at;
    at = placeAfterStep(at, step);
    if (step.t !== SheetOp.UpdateCells || !step.movedRows || before[1] < 0 || !isEqual(before, at)) return false;
    const range = limitRangeToGrid(rangeOf(before));
    const sorted = before[0] === step.path[0] && intersectRanges(range, limitRangeToGrid(rangeOf(step.path)));
    return !!sorted && step.movedRows.some(([from, to]) => from !== to && from >= sorted[0] && from <= sorted[2]);
  });
}

/**
 * Returns the ranges that cells form after a change has sorted them into another order or put other cells between them.
 * Returns `undefined` if they are still together, or would form more than `MAX_PIECES` ranges.
 */
export function rangesAfterSorting([sheet, ...range]: RangePath, change: CommittedChange): Range[] | undefined {
  const [top, , bottom] = range;
  const [, first, , last] = rangeAfter([sheet, ...range], change);
  const hasOthers = last - first > bottom - top;
  if (top < 0 || bottom - top >= MAX_PIECES || !(hasOthers || isSplitBySorting([sheet, ...range], change)))
    return undefined;
  // If some of the cells were cut, their old position stays selected.
  const steps = change.steps.filter((step) => !("cutOptions" in step || "cutBack" in step));
  const pieces: Range[] = [];
  for (let row = top; row <= bottom; row++) {
    const after = cellsAfterSteps([sheet, row, range[1], row, range[3]], steps);
    const before = pieces.at(-1);
    if (!after) continue;
    if (before && before[2] + 1 === after[1] && before[1] === after[2] && before[3] === after[4])
      pieces[pieces.length - 1] = [before[0], before[1], after[3], before[3]];
    else pieces.push(rangeOf(after));
  }
  return pieces.length ? pieces : undefined;
}

/**
 * Returns the position of rows or columns after a change, or their previous position if they have been deleted. Ignores
 * sorted and cut cells.
 */
export function rangeAfterShifts(path: RangePath, change: CommittedChange): RangePath {
  const steps = change.steps.filter(movesCells);
  return steps.reduce((at, step) => cellsAfterStep(at, step) ?? at, path);
}
