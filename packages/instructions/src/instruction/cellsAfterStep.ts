import { type RangePath, rangeOf, transformRangeForCellShift } from "@zorvy/ranges";
import type { EditInstruction } from "./EditInstruction.ts";
import { SheetOp } from "./SheetOp.ts";
import { isSheetChange, sheetIndexAfter } from "./sheetIndexAfter.ts";

/** Whether cells may be elsewhere after a step, or gone. */
export function movesCells(step: EditInstruction): boolean {
  return step.t === SheetOp.InsertCells || step.t === SheetOp.DeleteCells || isSheetChange(step);
}

/** Where some cells are after a step of a bundle: the same path if they stay, and null if they are gone. */
export function cellsAfterStep(path: RangePath, step: EditInstruction): RangePath | null {
  if (step.t === SheetOp.InsertCells || step.t === SheetOp.DeleteCells) return transformRangeForCellShift(path, step);
  if (!isSheetChange(step)) return path;
  const sheet = sheetIndexAfter(path[0], step);
  return sheet === undefined ? null : [sheet, ...rangeOf(path)];
}
