import { intersectRanges, type Range, rangeOf } from "@zorvy/ranges";
import { isEqual } from "@zorvy/utils";
import { looseCellsOf } from "../formulas/sharedFormulas.ts";
import { cellsOf } from "../instruction/cellsOf.ts";
import type { DeleteWorksheet, EditInstruction, ShiftCells } from "../instruction/EditInstruction.ts";
import { mapContent } from "../instruction/mapFields.ts";
import { SheetOp } from "../instruction/SheetOp.ts";
import { rangesIn } from "./followedFields.ts";
import { isElementInstruction, isWithin } from "./overElements.ts";
import { isSorting } from "./overSorting.ts";
import { reasonToSkip } from "./Reason.ts";
import { rebaseFormulas } from "./rebaseFormulas.ts";

/**
 * Whether an instruction says less behind another user's than it has said, so that it has to say it again if that one is taken
 * back. `followed` is the instruction with its formulas behind the other, and `pieces` are what has become of it.
 */
export function takesFrom(
  reason: EditInstruction,
  own: EditInstruction,
  followed: EditInstruction,
  pieces: readonly EditInstruction[],
  names: readonly string[],
): boolean {
  if (!pieces.length) return true;
  switch (reason.t) {
    case SheetOp.DeleteCells:
      return liesOn(own, reason.path[0], rangeOf(reason.path)) || breaksReferences(reason, own, followed, names);
    case SheetOp.DeleteWorksheet:
      return breaksReferences(reason, own, followed, names);
    case SheetOp.UpdateCells:
    case SheetOp.UpdateColumns:
    case SheetOp.UpdateRows:
      return own.t === reason.t && !isSorting(own) && !isSorting(reason) && pieces[0] !== followed;
    default:
      return false;
  }
}

/** Whether an instruction changes cells of a range, or puts something on them. */
function liesOn(step: EditInstruction, sheet: number, range: Range): boolean {
  if (!isElementInstruction(step)) {
    return step.path.length === 5 && step.path[0] === sheet && !!intersectRanges(rangeOf(step.path), range);
  }
  if (!isWithin(step.path, ["worksheet", sheet])) return false;
  let isMet = false;
  mapContent(step, (name, value, trail) => {
    isMet ||= rangesIn(name, value, trail).some((own) => intersectRanges(own, range));
    return value;
  });
  return isMet;
}

/** Whether formulas don't name the same cells again once the deletion is taken back. */
function breaksReferences(
  deletion: DeleteWorksheet | ShiftCells<typeof SheetOp.DeleteCells>,
  own: EditInstruction,
  followed: EditInstruction,
  names: readonly string[],
): boolean {
  if (followed === own) return false;
  const [back] = reasonToSkip(deletion, names);
  const restored = rebaseFormulas(followed, back, names);
  if (own.t !== SheetOp.UpdateCells || restored.t !== SheetOp.UpdateCells) return !isEqual(restored, own);
  const cells = cellsOf(restored.rows);
  let isBroken = false;
  looseCellsOf(cellsOf(own.rows)).walkFormulas((row, col, formula) => {
    isBroken ||= !isEqual(formula, cells.formulaAt(row, col));
  });
  return isBroken;
}
