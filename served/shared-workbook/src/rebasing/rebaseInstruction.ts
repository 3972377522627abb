/*
 * Chooses how one instruction is adjusted to another by the kind of `reason`: changes of the sheet
 * list come first, then other list changes, sortings and shifts. Whatever fits none of these only
 * gets its formulas rewritten.
 */
import { type EditInstruction, isSheetChange, SheetOp } from "@zorvy/instructions";
import { rebaseFormulasIn } from "./rebaseFormulasIn.ts";
import { listChangeOf, rebaseOnListChange } from "./rebaseOnListChange.ts";
import { rebaseOnSheetChange } from "./rebaseOnSheetChange.ts";
import { rebaseOnShift } from "./rebaseOnShift.ts";
import { isSorting, rebaseOnSorting, rebaseSortingOnShift } from "./rebaseOnSorting.ts";

/** Rebases an instruction on another one. Returns `undefined` if that would split the cells of `reason`. */
export function rebaseInstruction(
  target: EditInstruction,
  reason: EditInstruction,
  names: readonly string[],
  isLater: boolean,
): readonly EditInstruction[] | undefined {
  if (isSheetChange(reason)) return rebaseOnSheetChange(target, reason, isLater);
  const change = listChangeOf(reason);
  if (change) return rebaseOnListChange(target, change, isLater);
  // Must run before the target is moved, because the sheet of its formulas is read from its path
  // and has to match `names`, both from before `reason`.
  const followed = rebaseFormulasIn(target, reason, names);
  if (isSorting(reason)) return rebaseOnSorting(followed, reason, names);
  const isShift = reason.t === SheetOp.InsertCells || reason.t === SheetOp.DeleteCells;
  if (!isShift) return [followed];
  return isSorting(followed) ? rebaseSortingOnShift(followed, reason) : rebaseOnShift(followed, reason, isLater);
}
