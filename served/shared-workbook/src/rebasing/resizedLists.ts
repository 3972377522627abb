import { type EditInstruction, SheetOp, type UpdateElement } from "@zorvy/instructions";
import { isEqual } from "@zorvy/utils";
import { isCellMove } from "./cellMoves.ts";
import { movesOf } from "./cutCells.ts";
import { withGivenBack } from "./givenBack.ts";
import { placeOf } from "./overElements.ts";

const LIST_RANGE = /^worksheet\.\d+\.(tableParts\.tablePart\.\d+\.table|autoFilter)\.ref$/;

/** Whether a step only says which cells a table has, or a sheet's own filter. Both take in the row below when a user types there. */
export function resizesList(step: EditInstruction): step is UpdateElement {
  return step.t === SheetOp.UpdateElement && !!step.v && LIST_RANGE.test(placeOf(step).join("."));
}

/** Whether a new edit does so, and takes no list elsewhere. */
export function growsLists(bundle: readonly EditInstruction[]): boolean {
  const isMove = (step: EditInstruction) =>
    step.t === SheetOp.UpdateCells && (isCellMove(step) || movesOf(step).length > 0);
  return bundle.some((step) => resizesList(step) && !step.rollback) && !bundle.some(isMove);
}

/** Whether a step lets formulas follow a list that gets other rows, or gives these their looks. */
export function followsList(step: EditInstruction): boolean {
  return step.t === SheetOp.UpdateCells && !!step.sparse && !!(step.sideEffect || step.ofRow);
}

/** Whether the own one of two steps that say where something ends takes in all that the other one does, and more. */
export function takesInMore(own: EditInstruction, reason: EditInstruction): boolean {
  if (own.t !== SheetOp.UpdateElement || reason.t !== SheetOp.UpdateElement) return false;
  return !isEqual(own.v, reason.v) && isEqual(withGivenBack(own, reason)?.v, own.v);
}
