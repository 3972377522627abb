import {
  containsSpan,
  type RangePath,
  rangeOf,
  ShiftAxis,
  spanOf,
  transformRangeForCellShift,
  withSpan,
} from "@zorvy/ranges";
import type { EditInstruction, UpdateCells } from "./EditInstruction.ts";
import { SheetOp } from "./SheetOp.ts";
import { isSheetChange, sheetIndexAfter } from "./sheetIndexAfter.ts";

/** Whether cells may be elsewhere after a step, or gone, other than by being sorted. */
export function movesCells(step: EditInstruction): boolean {
  return step.t === SheetOp.InsertCells || step.t === SheetOp.DeleteCells || isSheetChange(step);
}

/**
 * Where some cells are after a step of a bundle: the same path if they stay, and null if they are gone. Those of one
 * row go with it when it is sorted. Those of several may end anywhere, so their place stays.
 */
export function cellsAfterStep(path: RangePath, step: EditInstruction): RangePath | null {
  if (step.t === SheetOp.InsertCells || step.t === SheetOp.DeleteCells) return transformRangeForCellShift(path, step);
  if (step.t === SheetOp.UpdateCells) return afterSorting(path, step);
  if (!isSheetChange(step)) return path;
  const sheet = sheetIndexAfter(path[0], step);
  return sheet === undefined ? null : [sheet, ...rangeOf(path)];
}

/** A selected row is meant with all that stands in it, also where only its filled cells are sorted. */
function afterSorting(path: RangePath, { path: sorted, movedRows }: UpdateCells): RangePath {
  const [sheet, top, left, bottom] = path;
  if (!movedRows || sheet !== sorted[0] || top !== bottom) return path;
  if (left >= 0 && !containsSpan(spanOf(sorted, ShiftAxis.X), spanOf(path, ShiftAxis.X))) return path;
  const to = movedRows.find(([from]) => from === top)?.[1];
  return to === undefined ? path : withSpan(path, ShiftAxis.Y, [to, to]);
}
