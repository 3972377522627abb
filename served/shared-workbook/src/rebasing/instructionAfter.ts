/*
 * Sends a target to the one rebasing routine that fits the other instruction's kind, where the
 * first matching test wins and `isLater` only counts for sheet changes, list changes and shifts of
 * cells.
 */
import { type EditInstruction, isSheetChange, SheetOp } from "@zorvy/instructions";
import { afterElement, listChangeOf } from "./afterElement.ts";
import { afterSheetChange } from "./afterSheetChange.ts";
import { afterShift } from "./afterShift.ts";
import { afterSorting, isSorting, sortingAfterShift } from "./afterSorting.ts";
import { withFormulasAfter } from "./withFormulasAfter.ts";

/**
 * Rebases an instruction on another one for the same workbook. Returns `undefined` if it would split the other's cells.
 */
export function instructionAfter(
  target: EditInstruction,
  reason: EditInstruction,
  names: readonly string[],
  isLater: boolean,
): readonly EditInstruction[] | undefined {
  if (isSheetChange(reason)) return afterSheetChange(target, reason, isLater);
  const change = listChangeOf(reason);
  if (change) return afterElement(target, change, isLater);
  // Sheet and list changes have returned by now, so this runs only for the rest. Everything below
  // must go on with `followed`, as `target` still has the formulas from before.
  const followed = withFormulasAfter(target, reason, names);
  if (isSorting(reason)) return afterSorting(followed, reason, names);
  const isShift = reason.t === SheetOp.InsertCells || reason.t === SheetOp.DeleteCells;
  // Any other reason leaves exactly one instruction, never `undefined`.
  if (!isShift) return [followed];
  return isSorting(followed) ? sortingAfterShift(followed, reason) : afterShift(followed, reason, isLater);
}
