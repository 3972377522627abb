import { type EditInstruction, isSheetChange, sheetIndexAfter } from "@zorvy/instructions";
import { intersectRanges, type RangePath, rangeOf, transformRangeForCellShift } from "@zorvy/ranges";
import { isEqual } from "@zorvy/utils";
import type { CommittedChange } from "../editing/CommandManager.ts";

/** Where the same cells are after a change. Nothing if any of them has changed, or the workbook is another one. */
export function pathAfterChange(path: RangePath, change: CommittedChange | undefined): RangePath | undefined {
  if (!change) return undefined;
  let after: RangePath | null = path;
  for (const step of change.steps) after &&= pathAfter(after, step);
  return after ?? undefined;
}

function pathAfter(path: RangePath, step: EditInstruction): RangePath | null {
  if (isSheetChange(step)) {
    const sheet = sheetIndexAfter(path[0], step);
    return sheet === undefined ? null : [sheet, ...rangeOf(path)];
  }
  if (step.t === "ac" || step.t === "dc") {
    const moved = transformRangeForCellShift(path, step);
    return moved && isEqual(sizeOf(moved), sizeOf(path)) ? moved : null;
  }
  const isWritten = step.t === "uc" && !step.sideEffect && step.path[0] === path[0];
  return isWritten && intersectRanges(rangeOf(path), rangeOf(step.path)) ? null : path;
}

function sizeOf([, top, left, bottom, right]: RangePath): readonly number[] {
  return [bottom - top, right - left];
}
