import {
  type AppliedBundle,
  type EditInstruction,
  isWithin,
  movesCells,
  SheetOp,
  type UpdateElement,
  type Withheld,
} from "@zorvy/instructions";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { withCellsBack, withFollowers } from "../rebasing/cellMoves.ts";
import { isCutting, lineMovesIn, returnsMerges, withLinesBack, withLinesMarked } from "../rebasing/cutCells.ts";
import { withHeaders } from "../rebasing/filteredColumns.ts";
import { withFormerNames } from "../rebasing/formerName.ts";
import { withLentFormats } from "../rebasing/lentFormats.ts";
import { givesStyle, linesFirst } from "../rebasing/lineFormats.ts";
import { changesIn, isNewer, withChanged } from "../rebasing/newerCells.ts";
import { withGrowth } from "../rebasing/newRows.ts";
import { withRowPlaces } from "../rebasing/overSorting.ts";
import type { Reason } from "../rebasing/Reason.ts";
import { shiftsFirst } from "../rebasing/shiftsFirst.ts";
import { type KeptInstruction, keep } from "./namedItems.ts";
import type { RefusedEdit } from "./RefusedEdit.ts";
import { withTables } from "./rowsOfTables.ts";

/** What other users have done, as it is behind an own edit that was made again on top of it. */
export interface ReasonBehind extends Reason {
  /** The id of the edit. */
  readonly edit: string;
  /**
   * Leads back from the edit as it is now, to what the other users have left below it. Only the last of what they have
   * done has it.
   */
  readonly getWayBack?: () => readonly KeptInstruction[];
  /** Whether other users have made the edit impossible, and it won't be made even if they take theirs back. */
  readonly isEditGone: boolean;
  /** Whether the user has been told that nothing has come of the edit. */
  readonly isRefused: boolean;
  /** The edit, if nothing is done of it, since it can't be had with what other users have done. */
  readonly refused: RefusedEdit | undefined;
  /** What the edit does then. */
  readonly made: readonly KeptInstruction[];
  /** What the edit has withheld because of others. */
  readonly withheld: readonly Withheld[];
  /** The same for the one that it takes back. Whoever brings that back has to withhold it again. */
  readonly undone: readonly Withheld[];
  /** The rows that tables have got behind the edit, to agree with what other users have done. */
  readonly mended?: Reason | undefined;
  /** The same as it was in front of the edit. */
  readonly before: Reason;
}

/** What takes back an edit, in a form that can wait. */
export function wayBackOf(
  before: SpreadsheetModel,
  { model, cmd, rollback }: AppliedBundle,
): readonly KeptInstruction[] {
  const changesOf = changesIn(model);
  const named = withFormerNames(model, withArrivalsFirst(linesFirst(rollback.bundle)));
  const bundle = named.map((step) => withHeaders(step, () => before));
  const lineMoves = lineMovesIn(bundle);
  const wayBack = lineMoves.size
    ? withFollowers(withLinesBack(bundle, cmd.bundle), [...lineMoves.values()], model)
    : withCellsBack(bundle, model);
  const isAlone = wayBack.some(isCutting) ? returnsMerges : () => false;
  const isShifting = [...bundle, ...wayBack].some(movesCells);
  const isMoving = isShifting || [...bundle, ...wayBack].some(isCutting);
  const steps = withRowPlaces(wayBack).flatMap((step) => {
    if (isAlone(step)) return [];
    // Redo adds rows to a list once more.
    if (step.t === SheetOp.UpdateElement) return keep(isShifting ? step : withGrowth(step, model), [before, model]);
    const changed = changesOf(step);
    // Other users may have changed what the user has cut, and that is what lies there.
    const isPartly = givesStyle(step) || (step.t === SheetOp.UpdateCells && !isNewer(step) && !step.cutBack);
    if (!isPartly) return keep(step, [before, model]);
    return keep(withChanged(isMoving ? step : withLentFormats(step, before, changed), changed), [before, model]);
  });
  return withTables(shiftsFirst(withLinesMarked(steps)), model, before);
}

/**
 * Lets an element return to its sheet before it says where it lies there. A rollback has that the other way round, and so the place would
 * follow the cells of the sheet that it leaves.
 */
function withArrivalsFirst(bundle: readonly EditInstruction[]): readonly EditInstruction[] {
  const ordered: EditInstruction[] = [];
  for (const step of bundle) {
    if (step.t !== SheetOp.MoveElement || step.path[1] === step.newPath[1]) {
      ordered.push(step);
      continue;
    }
    const { path, newPath } = step;
    const isInside = (other: EditInstruction): other is UpdateElement =>
      other.t === SheetOp.UpdateElement && isWithin(other.path, path);
    const updates = ordered.splice(ordered.findLastIndex((other) => !isInside(other)) + 1).filter(isInside);
    ordered.push(step, ...updates.map((inner) => ({ ...inner, path: [...newPath, ...inner.path.slice(path.length)] })));
  }
  return ordered;
}

interface WayBack {
  /** Missing as long as more follows of what other users have done, since the edits are behind that, too. */
  readonly steps: readonly KeptInstruction[] | undefined;
  /** Whether any of the edits won't ever be made. */
  readonly isEditGone: boolean;
  /** Whether nothing at all has come of them. */
  readonly areRefused: boolean;
  /** One of them of which nothing is done. */
  readonly refused: RefusedEdit | undefined;
  /** What they do now. */
  readonly made: readonly KeptInstruction[];
  /** What the newest of them has withheld, and the one that this takes back. */
  readonly withheld: readonly Withheld[];
  readonly undone: readonly Withheld[];
  readonly mended?: Reason | undefined;
  /** What other users have done, as it is behind the edits. */
  readonly behind: Reason;
  /** The same in front of them. */
  readonly before: Reason;
}

/**
 * Returns the way back over own edits, newest first, by their ids. Returns nothing unless all were made again on top of what other users
 * have done.
 */
export function goBack(edits: readonly string[], reason: Reason): WayBack | undefined {
  let behind: ReasonBehind | undefined;
  let steps: readonly KeptInstruction[] | undefined = [];
  let isEditGone = false;
  let areRefused = true;
  let refused: RefusedEdit | undefined;
  const made: KeptInstruction[] = [];
  for (const edit of edits) {
    while (isBehind(reason) && reason.edit !== edit) reason = reason.before;
    if (!isBehind(reason)) return undefined;
    behind ??= reason;
    steps = reason.getWayBack && steps?.concat(reason.getWayBack());
    isEditGone ||= reason.isEditGone;
    areRefused &&= reason.isRefused;
    refused ??= reason.refused;
    made.push(...reason.made);
    reason = reason.before;
  }
  if (!behind) return undefined;
  const { withheld, undone, mended } = behind;
  return { steps, isEditGone, areRefused, refused, made, withheld, undone, mended, behind, before: reason };
}

/** Whether own edits of these ids were made again on top of what other users have done. */
export function isMadeBehind(reason: Reason, edits: readonly string[]): boolean {
  while (isBehind(reason) && !edits.includes(reason.edit)) reason = reason.before;
  return isBehind(reason);
}

/** What other users have done, as it was in front of all own edits. */
export function inFrontOf(reason: Reason): Reason {
  while (isBehind(reason)) reason = reason.before;
  return reason;
}

function isBehind(reason: Reason): reason is ReasonBehind {
  return "edit" in reason;
}
