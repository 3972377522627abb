import {
  type AppliedBundle,
  type DeleteWorksheet,
  type EditInstruction,
  type InstructionCommand,
  mapContent,
  movesCells,
  SheetOp,
  type ShiftCells,
  type UpdateCells,
} from "@zorvy/instructions";
import {
  containsRange,
  intersectRanges,
  limitRangeToGrid,
  type Move,
  type Range,
  type RangePath,
  rangeOf,
} from "@zorvy/ranges";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { isCellMove } from "../rebasing/cellMoves.ts";
import { changesTable, losesCells } from "../rebasing/conflicts.ts";
import { isCutting, limited, limitedMove, lineMovesIn } from "../rebasing/cutCells.ts";
import { rangesIn } from "../rebasing/followedFields.ts";
import { isElementInstruction, placeInFilter, placeOf } from "../rebasing/overElements.ts";
import { type MadeEdit, type Reason, reasonOf } from "../rebasing/Reason.ts";
import { rebaseEdits } from "../rebasing/rebaseEdits.ts";
import { applyKept } from "./applyKept.ts";
import { idOf, withMark } from "./editMark.ts";
import { type KeptInstruction, keep } from "./namedItems.ts";
import { wayBackOf } from "./ReasonBehind.ts";
import { stepsBetween } from "./stepsBetween.ts";
import { WaitingSteps } from "./WaitingSteps.ts";

type Bundle = readonly EditInstruction[];
export type Deletion = DeleteWorksheet | ShiftCells<typeof SheetOp.DeleteCells>;

export type Cut = UpdateCells & Required<Pick<UpdateCells, "cutOptions">>;

/** Deletes or cuts the same in a workbook that other users have edited, as its user would do it. Nothing if that is refused. */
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
 * Two edits that were made for the same workbook, of which one cuts cells. Whoever comes first, these are cut before other users delete
 * their place, and once other users have given them rules, so that all that belongs to them and reads them goes along. Nothing for any
 * other two edits.
 */
export function cutInTime(own: AppliedBundle, id: string, theirs: MadeEdit, doAgain: DoAgain): CutInTime | undefined {
  const later = laterIn(own.cmd.bundle, theirs.cmd.bundle);
  if (later) return afterTheirs(own, id, theirs, doAgain(theirs.model, later));
  const theirLater = laterIn(theirs.cmd.bundle, own.cmd.bundle);
  return theirLater && beforeTheirs(own, id, theirs, doAgain(own.model, theirLater));
}

/**
 * Steps that put cut cells back, or cut them again, where another user deletes the place that these are in together with the one that
 * they go to. They are done as if that were deleted later. Nothing for any others.
 */
export function cutBeforeDeletion(
  waiting: readonly KeptInstruction[],
  reason: Reason,
  doAgain: DoAgain,
  id = "",
): CutInTime | undefined {
  const { bundle, getMade } = reason;
  if (!waiting.some(cutIn) || !bundle.some(isDeletion)) return undefined;
  const theirs = getMade?.();
  const deletions = theirs ? deletionsIn(theirs.cmd.bundle, true) : [];
  if (waiting.some((step) => deletions.some((deletion) => losesCells(step, deletion)))) return undefined;
  const own = meetsDeletion(waiting, deletions) ? applyKept(theirs!.before, waiting, true) : undefined;
  const both = own?.ok ? doAgain(own.payload.model, deletions) : undefined;
  if (!own?.ok || !both) return undefined;
  // Cells that still go there by themselves take along what other users write into them.
  const usual = applyKept(theirs!.model, rebaseEdits(waiting, reason).bundle, true);
  if (usual.ok && !stepsBetween(usual.payload.model, both.model).length) return undefined;
  return beforeTheirs(own.payload, id, theirs!, both);
}

/** Steps that delete again, where another user takes cells away from there. These are left, with all that belongs to them. */
export function deletionAfterCut(
  waiting: readonly KeptInstruction[],
  { bundle, getMade }: Reason,
  doAgain: DoAgain,
): CutInTime | undefined {
  const theirs = bundle.some(isCellMove) ? getMade?.() : undefined;
  const deletions = waiting.filter(isDeletion);
  const isMet = theirs && !tearsTable(theirs.cmd.bundle, deletions) && takesAway(theirs.cmd.bundle, deletions);
  const own = isMet ? applyKept(theirs.before, waiting, true) : undefined;
  return own?.ok ? afterTheirs(own.payload, "", theirs!, doAgain(theirs!.model, deletions)) : undefined;
}

function cutIn(step: EditInstruction): Move | undefined {
  return step.t === SheetOp.UpdateCells ? (step.cutOptions ?? step.cutBack) : undefined;
}

/** Whether cells are cut, or put back, that are deleted or where others are. */
function meetsDeletion(bundle: Bundle, deletions: readonly Deletion[]): boolean {
  if (!deletions.length || tearsTable(bundle, deletions) || lineMovesIn(bundle).size) return false;
  // These leave out the rows and columns that other users have inserted among the cells, and may take away again.
  const pieces = bundle.flatMap((step) => (isCutting(step) ? step.taken.moves : []));
  const moves = pieces.length ? pieces : bundle.flatMap((step) => cutIn(step) ?? []);
  return moves.some(({ srcPath, dstPath }) => isGone(srcPath, deletions) || isGone(dstPath, deletions));
}

/** Nobody could bring back rows or columns of a table that has gone to another place as a whole. */
function tearsTable(bundle: Bundle, deletions: readonly Deletion[]): boolean {
  return bundle.some(changesTable) && deletions.some(({ t }) => t === SheetOp.DeleteCells);
}

/** `both` is the own edit once the other one is done. */
function afterTheirs(own: AppliedBundle, id: string, theirs: MadeEdit, both: AppliedBundle | undefined) {
  const steps = both?.cmd.bundle.map((step) => keep(step, [both.model, theirs.model]));
  return steps && joined(own, id, theirs, steps);
}

/** `both` is the other edit once the own one is done. */
function beforeTheirs(own: AppliedBundle, id: string, theirs: MadeEdit, both: AppliedBundle | undefined) {
  return both && joined(own, id, theirs, stepsBetween(theirs.model, both.model), both.cmd);
}

/** `steps` are the own edit behind the other one, and `cmd` is that one behind the own. */
function joined(
  own: AppliedBundle,
  id: string,
  theirs: MadeEdit,
  steps: readonly KeptInstruction[],
  cmd?: InstructionCommand,
): CutInTime | undefined {
  const made = applyKept(theirs.model, steps, true);
  if (!made.ok) return undefined;
  const { model } = made.payload;
  const { mark } = theirs.cmd.bundle[0] ?? {};
  const reason = reasonOf(own.model, cmd ?? { bundle: stepsBetween(own.model, model) });
  const later = reasonOf(theirs.model, { bundle: withMark(made.payload.cmd.bundle, { id }) });
  const wayBack = WaitingSteps.takingBack("undo", wayBackOf(theirs.before, theirs), [idOf(theirs)]);
  const { waiting } = wayBack.moveBehind(later);
  const undone = applyKept(model, waiting.steps, true);
  const isDone = undone.ok && (undone.payload.cmd.bundle.length > 0 || !waiting.refused);
  return {
    steps,
    behind: { ...reason, ...(mark && { mark }) },
    back: isDone ? reasonOf(model, undone.payload.cmd).bundle : [],
    hurt: isDone ? stepsBetween(undone.payload.model, own.model) : [],
  };
}

/** What of an edit has to be done after the other one. */
function laterIn(bundle: Bundle, other: Bundle): readonly (Deletion | Cut)[] | undefined {
  const deletions = deletionsIn(bundle);
  if (takesAway(other, deletions)) return deletions;
  // Where the other edit moves cells, the cut would take those that have come to its place.
  const cut = lineMovesIn(bundle).size || other.some(movesAny) ? undefined : bundle.find(isCut);
  return cut && other.some((step) => isPartedBy(step, cut)) ? [cut] : undefined;
}

function movesAny(step: EditInstruction): boolean {
  return movesCells(step) || (step.t === SheetOp.UpdateCells && !!step.movedRows);
}

function isCut(step: EditInstruction): step is Cut {
  return step.t === SheetOp.UpdateCells && !!step.cutOptions && !step.rollback;
}

const RULES = /^worksheet\.\d+\.(conditionalFormatting|dataValidations|extLst|autoFilter)\b/;

function changesRule(step: EditInstruction): boolean {
  return isElementInstruction(step) && RULES.test(placeOf(step).join("."));
}

/**
 * Whether a rule lies on cells that are cut to another sheet, and on others that stay, or where nobody knows how it goes along. A filter
 * is made anew there.
 */
function isPartedBy(step: EditInstruction, { cutOptions }: Cut): boolean {
  const { srcPath, dstPath } = limitedMove(cutOptions);
  if (srcPath[0] === dstPath[0] || step.path[1] !== srcPath[0] || !changesRule(step)) return false;
  if (step.path[2] === "extLst" || placeInFilter(step)) return true;
  const ranges: Range[] = [];
  mapContent(step, (name, value, trail) => {
    ranges.push(...rangesIn(name, value, trail).map(limitRangeToGrid));
    return value;
  });
  const isMet = ranges.some((range) => intersectRanges(range, rangeOf(srcPath)));
  return isMet && !ranges.every((range) => containsRange(rangeOf(srcPath), range));
}

/** What an edit deletes that does nothing else. What moves rows deletes nothing that was there, nor does the undo of an insertion. */
export function deletionsIn(bundle: Bundle, isReplayed = false): Deletion[] {
  const deletions = bundle.filter(isDeletion);
  const isOther = (step: EditInstruction) =>
    (!!step.rollback && !isReplayed) ||
    step.t === SheetOp.InsertCells ||
    step.t === SheetOp.AddWorksheet ||
    step.t === SheetOp.MoveWorksheet ||
    (step.t === SheetOp.UpdateCells && !step.sideEffect && !isGone(step.path, deletions)) ||
    (step.t === SheetOp.DeleteCells && !!(step.options?.rowsColumnsMoveData ?? step.options?.skipFormulasTransform));
  return bundle.some(isOther) ? [] : deletions;
}

/** Whether an edit may have to do with another user's cut. */
export function mayMeetCut(step: EditInstruction): boolean {
  return isDeletion(step) || changesRule(step);
}

function isDeletion(step: EditInstruction): step is Deletion {
  return step.t === SheetOp.DeleteWorksheet || step.t === SheetOp.DeleteCells;
}

/** Whether an edit cuts cells out of what is deleted, and puts them elsewhere. */
function takesAway(bundle: Bundle, deletions: readonly Deletion[]): boolean {
  if (!deletions.length || lineMovesIn(bundle).size) return false;
  return bundle.some(
    (step) => isCut(step) && isGone(step.cutOptions.srcPath, deletions) && !isGone(step.cutOptions.dstPath, deletions),
  );
}

function isGone(path: RangePath, deletions: readonly Deletion[]): boolean {
  return deletions.some(
    (step) =>
      step.path[0] === path[0] &&
      (step.t === SheetOp.DeleteWorksheet || !!intersectRanges(rangeOf(step.path), rangeOf(limited(path)))),
  );
}
