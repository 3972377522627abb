import { containsRange, intersectRanges, limitRangeToGrid, type Range, type RangePath, rangeOf } from "@zorvy/ranges";
import type { SpreadsheetModel } from "@zorvy/workbook";
import type { AppliedBundle } from "../execution/applyBundle.ts";
import type { DeleteWorksheet, EditInstruction, ShiftCells, UpdateCells } from "../instruction/EditInstruction.ts";
import { mapContent } from "../instruction/mapFields.ts";
import { SheetOp } from "../instruction/SheetOp.ts";
import { limited, limitedMove, lineMovesIn } from "../rebasing/cutCells.ts";
import { rangesIn } from "../rebasing/followedFields.ts";
import { type MadeEdit, type Reason, reasonOf } from "../rebasing/Reason.ts";
import { applyKept } from "./applyKept.ts";
import { withMark } from "./editMark.ts";
import { type KeptInstruction, keep } from "./namedItems.ts";
import { stepsBetween } from "./stepsBetween.ts";
import { WorkbookEdit } from "./WorkbookEdit.ts";

type Bundle = readonly EditInstruction[];
export type Deletion = DeleteWorksheet | ShiftCells<typeof SheetOp.DeleteCells>;

export type Cut = UpdateCells & Required<Pick<UpdateCells, "cutOptions">>;

/** Deletes or cuts the same in a workbook that others have edited, as its user would do it. Nothing if that is refused. */
export type DoAgain = (model: SpreadsheetModel, steps: readonly (Deletion | Cut)[]) => AppliedBundle | undefined;

/** What an edit is behind another one, and that one behind it. */
interface CutInTime {
  readonly steps: readonly KeptInstruction[];
  readonly behind: Reason;
  /** What takes the other edit back there, and what is to be done then, so that only the own one is left. */
  readonly back: Bundle;
  readonly hurt: readonly KeptInstruction[];
}

/**
 * Two edits that were made for the same workbook, of which one cuts cells. Whoever comes first, these are cut before others delete
 * their place, and once others have given them rules, so that all that belongs to them and reads them goes along. Nothing for any
 * other two edits.
 */
export function cutInTime(own: AppliedBundle, id: string, theirs: MadeEdit, doAgain: DoAgain): CutInTime | undefined {
  const later = laterIn(own.cmd.bundle, theirs.cmd.bundle);
  const theirLater = later ? undefined : laterIn(theirs.cmd.bundle, own.cmd.bundle);
  const both = later ? doAgain(theirs.model, later) : theirLater && doAgain(own.model, theirLater);
  if (!both) return undefined;
  const steps = later
    ? both.cmd.bundle.map((step) => keep(step, [both.model, theirs.model]))
    : stepsBetween(theirs.model, both.model);
  const made = applyKept(theirs.model, steps, true);
  if (!made.ok) return undefined;
  const { model, cmd } = made.payload;
  const { mark } = theirs.cmd.bundle[0] ?? {};
  const behind = reasonOf(own.model, later ? { bundle: stepsBetween(own.model, model) } : both.cmd);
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

/** What of an edit has to be done after the other one. */
function laterIn(bundle: Bundle, other: Bundle): readonly (Deletion | Cut)[] | undefined {
  const deletions = deletionsIn(bundle);
  if (takesAway(other, deletions)) return deletions;
  const cut = lineMovesIn(bundle).size ? undefined : bundle.find(isCut);
  return cut && other.some((step) => isPartedBy(step, cut)) ? [cut] : undefined;
}

function isCut(step: EditInstruction): step is Cut {
  return step.t === SheetOp.UpdateCells && !!step.cutOptions && !step.rollback;
}

const RULES = /^worksheet\.\d+\.(conditionalFormatting|dataValidations|extLst)\b/;

/** Whether a rule lies on cells that are cut to another sheet, and on others that stay, or where nobody knows how it goes along. */
function isPartedBy(step: EditInstruction, { cutOptions }: Cut): boolean {
  const { srcPath, dstPath } = limitedMove(cutOptions);
  if (srcPath[0] === dstPath[0] || step.path[1] !== srcPath[0] || !RULES.test(step.path.join("."))) return false;
  if (step.path[2] === "extLst") return true;
  const ranges: Range[] = [];
  mapContent(step, (name, value, trail) => {
    ranges.push(...rangesIn(name, value, trail).map(limitRangeToGrid));
    return value;
  });
  const isMet = ranges.some((range) => intersectRanges(range, rangeOf(srcPath)));
  return isMet && !ranges.every((range) => containsRange(rangeOf(srcPath), range));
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

/** Whether an edit may have to do with another user's cut. */
export function mayMeetCut(step: EditInstruction): boolean {
  return isDeletion(step) || RULES.test(step.path.join("."));
}

function isDeletion(step: EditInstruction): step is Deletion {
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
    (step) => isCut(step) && isGone(limited(step.cutOptions.srcPath)) && !isGone(limited(step.cutOptions.dstPath)),
  );
}
