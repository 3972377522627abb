import { cellsAfterStep, type EditInstruction, SheetOp } from "@zorvy/instructions";
import { intersectRanges, type RangePath, rangeOf } from "@zorvy/ranges";
import { isEqual } from "@zorvy/utils";
import type { CommittedChange } from "../editing/CommandManager.ts";
import { stepsOf } from "../editing/cellsAfter.ts";

/** Where some cells are after a change. Nothing if any of them has another content now. */
export function pathAfterChange(path: RangePath, change: CommittedChange): RangePath | undefined {
  let after: RangePath | null = path;
  for (const step of stepsOf(change)) after &&= pathAfter(after, step);
  return after ?? undefined;
}

function pathAfter(path: RangePath, step: EditInstruction): RangePath | null {
  const after = cellsAfterStep(path, step);
  if (after === path && isWritten(path, step)) return null;
  return after && isEqual(sizeOf(after), sizeOf(path)) ? after : null;
}

/** Where rows are sorted, those that stay keep their cells. */
function isWritten(path: RangePath, step: EditInstruction): boolean {
  if (step.t !== SheetOp.UpdateCells || step.sideEffect || step.path[0] !== path[0]) return false;
  const common = intersectRanges(rangeOf(path), rangeOf(step.path));
  if (!common || !step.movedRows) return !!common;
  return step.movedRows.some(([from, to]) => from !== to && from >= common[0] && from <= common[2]);
}

function sizeOf([, top, left, bottom, right]: RangePath): readonly number[] {
  return [bottom - top, right - left];
}
