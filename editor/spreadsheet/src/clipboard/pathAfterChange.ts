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
  const isWritten = step.t === SheetOp.UpdateCells && !step.sideEffect && step.path[0] === path[0];
  if (isWritten && intersectRanges(rangeOf(path), rangeOf(step.path))) return null;
  const after = cellsAfterStep(path, step);
  return after && isEqual(sizeOf(after), sizeOf(path)) ? after : null;
}

function sizeOf([, top, left, bottom, right]: RangePath): readonly number[] {
  return [bottom - top, right - left];
}
