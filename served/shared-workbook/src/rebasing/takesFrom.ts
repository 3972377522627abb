import {
  cellsOf,
  type DeleteWorksheet,
  type EditInstruction,
  looseCellsOf,
  type Rows,
  SheetOp,
  type ShiftCells,
  type UpdateCells,
} from "@zorvy/instructions";
import { fromSqref, intersectRanges, type Range, rangeOf } from "@zorvy/ranges";
import { isEqual } from "@zorvy/utils";
import { isCellMove, isCovered } from "./cellMoves.ts";
import { movesOf } from "./cutCells.ts";
import { changesValues, isReturning } from "./newerCells.ts";
import { makesPlace } from "./newRows.ts";
import { isMergesOnly } from "./overCells.ts";
import { isElementInstruction } from "./overElements.ts";
import { isSorting } from "./overSorting.ts";
import { reasonToSkip } from "./Reason.ts";
import { rebaseFormulas } from "./rebaseFormulas.ts";
import { transformInstructionByReason } from "./transformInstructionByReason.ts";

type Returning = ShiftCells<typeof SheetOp.InsertCells> & { readonly rows: Rows };
type Deletion = DeleteWorksheet | ShiftCells<typeof SheetOp.DeleteCells>;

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
  // Nobody takes that back.
  if (isReturning(reason) || makesPlace(reason)) return false;
  if (!pieces.length) return true;
  switch (reason.t) {
    case SheetOp.DeleteCells:
    case SheetOp.DeleteWorksheet:
      if (isElementInstruction(own)) return !returns(own, pieces[0]!, reason, names);
      return isCut(own, reason) || (bringsCells(own) && breaksFormulas(reason, own, followed, names));
    case SheetOp.UpdateCells:
      if (isCellMove(reason))
        return (
          own.t === SheetOp.UpdateCells &&
          !isSorting(own) &&
          (isCovered(own, reason) || breaksFormulas(reason, own, followed, names))
        );
      return own.t === reason.t && !isSorting(own) && !movesOthers(reason) && pieces[0] !== followed;
    case SheetOp.UpdateColumns:
    case SheetOp.UpdateRows:
      return own.t === reason.t && pieces[0] !== followed;
    default:
      return false;
  }
}

function bringsCells(step: EditInstruction): step is UpdateCells | Returning {
  return step.t === SheetOp.UpdateCells || (step.t === SheetOp.InsertCells && !!step.rows);
}

/** Whether it takes along what other users have written, and leaves them all of that. */
function movesOthers(reason: EditInstruction): boolean {
  return isSorting(reason) || (reason.t === SheetOp.UpdateCells && movesOf(reason).length > 0);
}

function isCut(step: EditInstruction, reason: Deletion): boolean {
  const [own, deleted] = [step.path, reason.path] as readonly (readonly number[])[];
  if (reason.t !== SheetOp.DeleteCells || own!.length < 5 || own![0] !== deleted![0]) return false;
  const isMet = (range: Range) => !!intersectRanges(range, rangeOf(reason.path));
  if (step.t !== SheetOp.UpdateCells || !isMergesOnly(step)) return isMet(rangeOf(own as UpdateCells["path"]));
  // It names the whole sheet, and touches only these.
  const merges = [...(step.mergedCellsToInsert ?? []), ...(step.mergedCellsToDelete ?? [])];
  return fromSqref(merges.map(({ ref }) => ref)).some(isMet);
}

/** Whether what an element says of cells and sheets is the same again once the deletion is taken back. */
function returns(own: EditInstruction, piece: EditInstruction, deletion: Deletion, names: readonly string[]): boolean {
  const [back] = reasonToSkip(deletion, names);
  const [restored] = transformInstructionByReason(rebaseFormulas(piece, back, names), back!, true) ?? [];
  return !!restored && isEqual(contentOf(restored), contentOf(own));
}

function contentOf(step: EditInstruction): unknown {
  return step.t === SheetOp.InsertElement ? step.content : step.t === SheetOp.UpdateElement ? step.v : undefined;
}

/** Whether formulas of cells don't name the same cells again once the deletion is taken back. */
function breaksFormulas(
  deletion: Deletion | UpdateCells,
  own: UpdateCells | Returning,
  followed: EditInstruction,
  names: readonly string[],
): boolean {
  if (followed === own || !changesValues(own)) return false;
  const [back] = reasonToSkip(deletion, names);
  const cells = cellsOf((rebaseFormulas(followed, back, names) as UpdateCells).rows);
  let isBroken = false;
  looseCellsOf(cellsOf(own.rows)).walkFormulas((row, col, formula) => {
    isBroken ||= !isEqual(formula, cells.formulaAt(row, col));
  });
  return isBroken;
}
