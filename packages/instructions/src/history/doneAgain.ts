import type { EditInstruction } from "../instruction/EditInstruction.ts";
import { SheetOp } from "../instruction/SheetOp.ts";
import { isMergesOnly, withSeparateMerges } from "../rebasing/overCells.ts";
import { concernsOthers, namesAfter, type Reason } from "../rebasing/Reason.ts";
import { rebaseEdits, reversalOf } from "../rebasing/rebaseEdits.ts";
import type { KeptInstruction } from "./namedItems.ts";

/** What one can do again as often as one likes. */
const WRITING: readonly EditInstruction["t"][] = [
  SheetOp.UpdateCells,
  SheetOp.UpdateElement,
  SheetOp.UpdateColumns,
  SheetOp.UpdateRows,
];

export function isWriting(step: EditInstruction): boolean {
  return WRITING.includes(step.t);
}

/** What has to be done once a reason is taken back that the steps have come behind, so that they have done all that they say. */
export function doneAgain(steps: readonly KeptInstruction[], reason: Reason): readonly KeptInstruction[] {
  const separate: readonly KeptInstruction[] = steps.flatMap(withSeparateMerges);
  return separate.flatMap((step, at) => {
    const again = againBehind(step, reason);
    const later = again ? separate.slice(at + 1).filter(concernsOthers) : [];
    return later.length ? rebaseEdits([again!], { ...reason, bundle: later }).bundle : (again ?? []);
  });
}

function againBehind(step: KeptInstruction, reason: Reason): KeptInstruction | undefined {
  const isWork = concernsOthers(step) || (step.t === SheetOp.UpdateCells && step.rollback);
  // Who has deleted the same as another user lets that one have it back.
  if (!isWork || step.t === SheetOp.DeleteElement) return undefined;
  const { isHurt, isGivenUp, bundle } = rebaseEdits([step], reason);
  if (!isHurt || isGivenUp) return undefined;
  if (!bundle.length) return step;
  const back = reversalOf(reason.bundle, reason.names);
  const names = reason.bundle.reduce(namesAfter, reason.names);
  if (step.t === SheetOp.InsertElement) {
    const [there] = rebaseEdits(back, { bundle, names }).reason.bundle.filter(({ t }) => t === step.t);
    const { content, path: _, ...kept } = step;
    const [list, index] = [there?.path.slice(0, -1), there?.path.at(-1)];
    return list && ({ ...kept, t: SheetOp.UpdateElement, path: list, prop: `${index}`, v: content } as KeptInstruction);
  }
  if (step.t !== SheetOp.UpdateCells || !isMergesOnly(step)) return isWriting(step) ? step : undefined;
  const torn = rebaseEdits(bundle, { bundle: back, names }).bundle.flatMap((piece) =>
    piece.t === SheetOp.UpdateCells ? (piece.mergedCellsToInsert ?? []) : [],
  );
  return { ...step, mergedCellsToDelete: [...(step.mergedCellsToDelete ?? []), ...torn] };
}
