import { cellsAfterStep, type EditInstruction, SheetOp } from "@zorvy/instructions";
import { containsSpan, intersectRanges, type RangePath, rangeOf, ShiftAxis, spanOf } from "@zorvy/ranges";
import { isEqual } from "@zorvy/utils";
import type { CommittedChange } from "../editing/CommandManager.ts";
import { cellsAfterSteps } from "../editing/cellsAfterChange.ts";
import { adjustPartialShifts, countFilled } from "../editing/wholeShifts.ts";

/** Returns the address of some cells after a change, or `undefined` if the contents of any of them have changed. */
export function pathAfterChange(path: RangePath, change: CommittedChange): RangePath | undefined {
  return followWhole(path, change, (at, step) => pathAfter(at, step) ?? undefined);
}

/**
 * Returns the address of cut cells after a change, or `undefined` if they were deleted or separated. Edits within them
 * don't matter, because cut cells are pasted with their current contents.
 */
export function cutRangeAfterChange(path: RangePath, change: CommittedChange): RangePath | undefined {
  return followWhole(path, change, cutAfterStep);
}

/**
 * Adjusts a range to a change. Returns `undefined` if a shift has moved only some of its cells, or has inserted others
 * between them.
 */
function followWhole(
  path: RangePath,
  change: CommittedChange,
  follow: (path: RangePath, step: EditInstruction) => RangePath | undefined,
): RangePath | undefined {
  let isTorn = false;
  const whole = adjustPartialShifts(path, change, (share) => {
    isTorn ||= share > 0 && share < 1;
    return share === 1;
  });
  let after: RangePath | undefined = isTorn ? undefined : path;
  for (const step of whole.steps) after &&= follow(after, step);
  const hasOthers = after && whole !== change && countFilled(change.model, after) !== countFilled(change.before, path);
  return hasOthers ? undefined : after;
}

function cutAfterStep(path: RangePath, step: EditInstruction): RangePath | undefined {
  const after = cellsAfterSteps(path, [step]);
  return after === path && isSortedApart(path, step) ? undefined : after;
}

function pathAfter(path: RangePath, step: EditInstruction): RangePath | null {
  const after = cellsAfterStep(path, step);
  if (after === path && isWritten(path, step)) return null;
  return after && isEqual(rangeSizeOf(after), rangeSizeOf(path)) ? after : null;
}

/** Sorting counts only if it moves a row of the range. */
function isWritten(path: RangePath, step: EditInstruction): boolean {
  if (!writesInto(path, step)) return false;
  return !step.movedRows || step.movedRows.some(([from, to]) => from !== to && hasRow(path, from));
}

/** Whether sorting has moved rows out of a range, and others into it. */
function isSortedApart(path: RangePath, step: EditInstruction): boolean {
  return writesInto(path, step) && !!step.movedRows?.some(([from, to]) => hasRow(path, from) !== hasRow(path, to));
}

type UpdateCells = Extract<EditInstruction, { t: typeof SheetOp.UpdateCells }>;

function writesInto(path: RangePath, step: EditInstruction): step is UpdateCells {
  if (step.t !== SheetOp.UpdateCells || step.sideEffect || step.path[0] !== path[0]) return false;
  return !!intersectRanges(rangeOf(path), rangeOf(step.path));
}

function hasRow(path: RangePath, row: number): boolean {
  return containsSpan(spanOf(path, ShiftAxis.Y), [row, row]);
}

export function rangeSizeOf([, top, left, bottom, right]: RangePath): readonly number[] {
  return [bottom - top, right - left];
}
