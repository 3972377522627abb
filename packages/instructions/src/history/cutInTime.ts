import { intersectRanges, type RangePath, rangeOf } from "@zorvy/ranges";
import type { SpreadsheetModel } from "@zorvy/workbook";
import type { AppliedBundle } from "../execution/applyBundle.ts";
import type { DeleteWorksheet, EditInstruction, ShiftCells } from "../instruction/EditInstruction.ts";
import { SheetOp } from "../instruction/SheetOp.ts";
import { limited, lineMovesIn } from "../rebasing/cutCells.ts";
import { type MadeEdit, type Reason, reasonOf } from "../rebasing/Reason.ts";
import { applyKept } from "./applyKept.ts";
import { withMark } from "./editMark.ts";
import { type KeptInstruction, keep } from "./namedItems.ts";
import { stepsBetween } from "./stepsBetween.ts";
import { WorkbookEdit } from "./WorkbookEdit.ts";

type Bundle = readonly EditInstruction[];
export type Deletion = DeleteWorksheet | ShiftCells<typeof SheetOp.DeleteCells>;

/** Deletes the same in a workbook where others have cut cells from there, as its user would do it. Nothing if that is refused. */
export type DeleteAgain = (model: SpreadsheetModel, deletions: readonly Deletion[]) => AppliedBundle | undefined;

/** What an edit is behind another one, and that one behind it. */
interface CutInTime {
  readonly steps: readonly KeptInstruction[];
  readonly behind: Reason;
  /** What takes the other edit back there, and what is to be done then, so that only the own one is left. */
  readonly back: Bundle;
  readonly hurt: readonly KeptInstruction[];
}

/**
 * Two edits that were made for the same workbook, where one deletes cells and the other has cut some of them away. Whoever comes
 * first, these are cut before the deletion, with all that belongs to them and all that reads them. Nothing for any other two edits.
 */
export function cutInTime(
  own: AppliedBundle,
  id: string,
  theirs: MadeEdit,
  deleteAgain: DeleteAgain,
): CutInTime | undefined {
  const [deletions, others] = [own, theirs].map(({ cmd }) => deletionsIn(cmd.bundle)) as [Deletion[], Deletion[]];
  const isOwnCut = takesAway(own.cmd.bundle, others);
  if (!isOwnCut && !takesAway(theirs.cmd.bundle, deletions)) return undefined;
  const both = isOwnCut ? deleteAgain(own.model, others) : deleteAgain(theirs.model, deletions);
  if (!both) return undefined;
  const steps = isOwnCut
    ? stepsBetween(theirs.model, both.model)
    : both.cmd.bundle.map((step) => keep(step, [both.model, theirs.model]));
  const made = applyKept(theirs.model, steps, true);
  if (!made.ok) return undefined;
  const { model, cmd } = made.payload;
  const { mark } = theirs.cmd.bundle[0] ?? {};
  const behind = reasonOf(own.model, isOwnCut ? both.cmd : { bundle: stepsBetween(own.model, model) });
  const undo = new WorkbookEdit(theirs.before, theirs);
  undo.transformBy(reasonOf(theirs.model, { bundle: withMark(cmd.bundle, { id }) }));
  const undone = undo.takeBack(model);
  const isDone = undone.ok && !undone.payload.refused;
  return {
    steps,
    behind: { ...behind, ...(mark && { mark }) },
    back: isDone ? reasonOf(model, undone.payload.cmd).bundle : [],
    hurt: isDone ? stepsBetween(undone.payload.model, own.model) : [],
  };
}

/** What an edit deletes that does nothing else. What moves rows or undoes their insertion deletes nothing that was there. */
function deletionsIn(bundle: Bundle): Deletion[] {
  const isOther = (step: EditInstruction) =>
    step.rollback ||
    step.t === SheetOp.InsertCells ||
    step.t === SheetOp.AddWorksheet ||
    step.t === SheetOp.MoveWorksheet ||
    (step.t === SheetOp.UpdateCells && !step.sideEffect) ||
    (step.t === SheetOp.DeleteCells && !!(step.options?.rowsColumnsMoveData ?? step.options?.skipFormulasTransform));
  return bundle.some(isOther) ? [] : bundle.filter(isDeletion);
}

export function isDeletion(step: EditInstruction): step is Deletion {
  return step.t === SheetOp.DeleteWorksheet || step.t === SheetOp.DeleteCells;
}

/** Whether an edit cuts cells out of what is deleted, and puts them elsewhere. */
function takesAway(bundle: Bundle, deletions: readonly Deletion[]): boolean {
  const isGone = (path: RangePath) =>
    deletions.some(
      (step) =>
        step.path[0] === path[0] &&
        (step.t === SheetOp.DeleteWorksheet || !!intersectRanges(rangeOf(step.path), rangeOf(path))),
    );
  if (!deletions.length || lineMovesIn(bundle).size) return false;
  return bundle.some(
    (step) =>
      step.t === SheetOp.UpdateCells &&
      !!step.cutOptions &&
      isGone(limited(step.cutOptions.srcPath)) &&
      !isGone(limited(step.cutOptions.dstPath)),
  );
}
