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

/** Whether a step can move or delete cells, other than by sorting. */
export function movesCells(step: EditInstruction): boolean {
  return step.t === SheetOp.InsertCells || step.t === SheetOp.DeleteCells || isSheetChange(step);
}

/**
 * Returns the path of cells after a step of a bundle: the same path if they stay, and `null` if they are deleted. Cells
 * in a single row move with it when it is sorted. Cells in several rows may be separated, so their path stays.
 */
export function cellsAfterStep(path: RangePath, step: EditInstruction): RangePath | null {
  if (step.t === SheetOp.InsertCells || step.t === SheetOp.DeleteCells) return transformRangeForCellShift(path, step);
  if (step.t === SheetOp.UpdateCells) return afterSorting(path, step);
  if (!isSheetChange(step)) return path;
  const sheet = sheetIndexAfter(path[0], step);
  return sheet === undefined ? null : [sheet, ...rangeOf(path)];
}

/** A selected row includes all its cells, even if only the filled ones are sorted. */
function afterSorting(path: RangePath, { path: sorted, movedRows }: UpdateCells): RangePath {
  const [sheet, top, left, bottom] = path;
  if (!movedRows || sheet !== sorted[0] || top !== bottom) return path;
  if (left >= 0 && !containsSpan(spanOf(sorted, ShiftAxis.X), spanOf(path, ShiftAxis.X))) return path;
  const to = movedRows.find(([from]) => from === top)?.[1];
  return to === undefined ? path : withSpan(path, ShiftAxis.Y, [to, to]);
}
