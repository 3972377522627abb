import {
  type AppliedBundle,
  applyBundle,
  cellsOf,
  type EditInstruction,
  hasContent,
  type InstructionCommand,
  isSheetChange,
  movesCells,
  SheetOp,
  type UpdateCells,
} from "@zorvy/instructions";
import { rangeOf } from "@zorvy/ranges";
import type { HistoryEntry } from "@zorvy/signals";
import { ok, type Result } from "@zorvy/utils";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { isCutting } from "../rebasing/cutCells.ts";
import { onlyFollows } from "../rebasing/followedFields.ts";
import { isBelowMerge } from "../rebasing/hiddenCells.ts";
import { changesValues } from "../rebasing/newerCells.ts";
import { isSorting } from "../rebasing/overSorting.ts";
import { type Reason, reasonOf } from "../rebasing/Reason.ts";
import { reasonWithout } from "../rebasing/rebaseEdits.ts";
import { resizesList } from "../rebasing/resizedLists.ts";
import { applyKept, type MendWorkbook } from "./applyKept.ts";
import { writesCells } from "./Covers.ts";
import { cutBeforeDeletion, type DoAgain, deletionAfterCut, deletionsIn } from "./cutInTime.ts";
import { idOf, sentSteps } from "./editMark.ts";
import type { FormerStates } from "./FormerStates.ts";
import type { FilterAgain } from "./filterBehind.ts";
import { emptiesInVain, mergesInVain, partsNeighbours } from "./mergedBy.ts";
import type { KeptInstruction } from "./namedItems.ts";
import { hasSameCells } from "./placesAsIn.ts";
import { goBack, isMadeBehind, wayBackOf } from "./ReasonBehind.ts";
import { type RefusedEdit, refusedEdit } from "./RefusedEdit.ts";
import { isFiltering } from "./sheetsToFilter.ts";
import {
  type ContentChange,
  contentBetween,
  coversCells,
  replacesOnly,
  showsSame,
  takesOnly,
  takesOnlyFrom,
} from "./shownContent.ts";
import { madeBehind } from "./UnconfirmedEdit.ts";
import { WaitingSteps } from "./WaitingSteps.ts";

const DELETING: readonly EditInstruction["t"][] = [SheetOp.DeleteCells, SheetOp.DeleteWorksheet, SheetOp.DeleteElement];

/** What has come of an edit. */
export interface AppliedEdit extends AppliedBundle {
  /** The steps that it was made of, if these have waited. */
  readonly waited?: WaitingSteps;
  /** What undo or redo hasn't done, since other users have made it impossible, or what it would take back. */
  readonly refused?: RefusedEdit;
  /** What undo has left as it is, since other users have done the same. It is as before once they undo that, too. */
  readonly doneTwice?: RefusedEdit;
  /** What its user has seen in the cells that undo or redo writes. It may let go of nothing else. */
  readonly seen?: readonly KeptInstruction[];
}

/** A step of a workbook's history. It keeps the way back from where it was last taken, which is for undo and redo in turn. */
export class WorkbookEdit implements HistoryEntry<Reason> {
  #wayBack: WaitingSteps;
  /** What takes the way back again, also where other users have hidden it. Nobody needs that before they edit the workbook. */
  #wayForth: WaitingSteps | undefined;
  #rollbacks: readonly InstructionCommand[];
  #isUndone = false;
  #isRebased = false;
  /** Whether other users have edited the workbook since, who may have changed what a cut takes along. */
  #isShared = false;
  /** Whether other users have put something below it since, as their undo does. */
  #isOverOthers = false;
  /** Whether other users have sorted rows since. */
  #isSorted = false;
  /** Whether other users have taken cells away from their neighbours since. */
  #areParted = false;
  /** Whether own steps that lay below it have been undone or redone since, so that its edit was made for another workbook. */
  #isMoved = false;
  /** Whether a step that came next stays as it is, and may have left cells where this one would delete them. */
  #isBelowLasting = false;
  /** Whether it needs such a step to be taken first. */
  #isWaiting = false;
  /** What has come into cells when it was last taken, where that may have moved or merged some. The way back may let go of nothing else. */
  #come: ContentChange | undefined;
  /** The same before it was last taken back. */
  #comeBefore: ContentChange | undefined;
  /** What has gone from cells when it was made. What other users had typed below it at that moment isn't among that, but comes with undo. */
  #gone: ContentChange | undefined;
  /** What it has replaced. */
  #replaced: readonly KeptInstruction[];
  /** What it has done when it was last made again behind other users' edits. A new column may have got another name there. */
  #madeAgain: readonly KeptInstruction[] | undefined;
  /** What undo or redo has written last. */
  #left: readonly KeptInstruction[] = [];
  /** What it takes back, if other users have made that impossible. */
  #refusedEdit: RefusedEdit | undefined;
  /** Whether other users have left nothing of it before anybody else had heard of it. The user knows that, and means another step. */
  isGone = false;

  /**
   * Without `doAgain`, cells that other users have deleted since, or whose old place, may come back without what belongs to them. Without
   * `filterAgain`, filters may hide other rows than they should once other users have sorted them.
   */
  constructor(
    before: SpreadsheetModel,
    applied: AppliedBundle,
    private readonly doAgain?: DoAgain,
    private readonly filterAgain?: FilterAgain,
    private readonly mendWorkbook?: MendWorkbook,
  ) {
    const wayBack = wayBackOf(before, applied);
    this.#wayBack = WaitingSteps.takingBack("undo", wayBack, [idOf(applied)]);
    this.#replaced = wayBack;
    this.#rollbacks = [applied.rollback];
    if (!applied.cmd.bundle.some(coversCells)) return;
    this.#come = contentBetween(before, applied.model);
    this.#gone = contentBetween(applied.model, before);
  }

  /** The ids of what it takes back now. */
  get edits(): readonly string[] {
    return this.#wayBack.edits;
  }

  /** What takes it back from where it was made. */
  get rollback(): InstructionCommand {
    return { bundle: this.#rollbacks.toReversed().flatMap(({ bundle }) => bundle) };
  }

  absorb(next: this): void {
    if (this.#madeAgain ?? next.#madeAgain) this.#madeAgain = [...this.#written, ...next.#written];
    const [{ steps, edits }, own] = [next.#wayBack, this.#wayBack];
    this.#wayBack = WaitingSteps.takingBack("undo", [...steps, ...own.steps], [...edits, ...own.edits]);
    this.#rollbacks = [...this.#rollbacks, ...next.#rollbacks];
    this.#replaced = [...this.#replaced, ...next.#replaced];
  }

  transformBy(remote: Reason): Reason {
    return this.#follow(remote).before;
  }

  #follow(remote: Reason): { before: Reason; isHurt: boolean } {
    this.#isShared = true;
    this.#isSorted ||= remote.bundle.some(isSorting);
    this.#areParted ||= partsNeighbours(remote);
    const { made, edits } = this.#wayBack;
    const wayForth = this.#wayForth ?? WaitingSteps.takingBack("redo", this.#sentSteps, made, []).whileDone(edits);
    const isBelow = isMadeBehind(remote, made);
    this.#isOverOthers ||= isBelow || !!remote.mark?.takesBack?.length;
    const seen = this.#isUndone ? this.#wayBack.hide(remote, wayForth.edits[0]!) : remote;
    const inFront = this.#isMoved ? goBack(this.#wayBack.edits, seen)?.before : undefined;
    const { before, isHurt, mended } = this.#moveWayBack(seen, isBelow);
    const back = this.#isMoved ? undefined : goBack(wayForth.edits, before);
    this.#wayForth = back
      ? wayForth.moveOnTop(back.behind, isBelow, { steps: back.steps })
      : (
          this.#meetCut(wayForth, before, !this.#isUndone) ??
          wayForth.moveBehind(before, isBelow, isHurt ? seen : undefined)
        ).waiting.mendedWith(mended);
    return { before: inFront ?? before, isHurt };
  }

  /**
   * Other users may turn out to have made its undo impossible. Then it counts as never undone. Returns what they have done as it is in front of that
   * undo, and nothing if that holds.
   */
  stay(remote: readonly Reason[]): readonly Reason[] | undefined {
    const { edits } = this.#wayBack;
    const back = this.#isUndone && this.#wayForth ? remote.map((reason) => goBack(edits, reason)) : [];
    if (!back.some((way) => way?.isEditGone && way.areRefused)) return undefined;
    [this.#wayBack, this.#wayForth] = [this.#wayForth!, this.#wayBack.whileDone(this.#wayForth!.edits)];
    [this.#isUndone, this.#come] = [false, this.#comeBefore];
    return back.map((way, at) => way?.before ?? remote[at]!);
  }

  /**
   * The same for an own step that lay below this one, and that its user has undone or redone while this one stays as it is. Nothing if this one
   * could never be taken then.
   */
  moveBelow(own: Reason): Reason | undefined {
    if (this.#wayBack.needs(own)) return undefined;
    const before = this.transformBy(own);
    this.#isMoved = true;
    return before;
  }

  /** Returns what puts the step back as it is now, should what it meets from here on turn out not to count. */
  remember(): () => void {
    const waiting = [this.#wayBack, this.#wayForth, this.#refusedEdit, this.isGone] as const;
    const met = [this.#isRebased, this.#isShared, this.#isOverOthers, this.#isBelowLasting] as const;
    const moved = [this.#isSorted, this.#areParted, this.#isWaiting, this.#isMoved] as const;
    const taken = [this.#isUndone, this.#come, this.#comeBefore, this.#left] as const;
    return () => {
      [this.#wayBack, this.#wayForth, this.#refusedEdit, this.isGone] = waiting;
      [this.#isRebased, this.#isShared, this.#isOverOthers, this.#isBelowLasting] = met;
      [this.#isSorted, this.#areParted, this.#isWaiting, this.#isMoved] = moved;
      [this.#isUndone, this.#come, this.#comeBefore, this.#left] = taken;
    };
  }

  /** Undoes the step, or redoes it if it is undone. It stays as it is where another user's change has made that impossible. */
  takeBack(model: SpreadsheetModel, former?: FormerStates): Result<AppliedEdit, Error> {
    const { way, steps: kept, withheld } = this.#wayBack;
    if (this.#isWaiting) return this.refuse(model);
    // A list keeps what it has of others, though it once was without that.
    const hasOthers = way === "undo" && this.#written.some((step) => resizesList(step) && step.ofOthers);
    // What is typed again comes beside what other users have, wherever their rows were in a former state.
    const isMoving = kept.some((step) => movesCells(step) || coversCells(step) || isSorting(step));
    const isTyping = way === "redo" && kept.some(writesCells) && !isMoving;
    if (hasOthers || isTyping) former = undefined;
    let isHidden = way === "redo" && mergesInVain(model, kept);
    const result = applyKept(
      model,
      kept,
      this.#isRebased || (this.#isShared && kept.some((step) => isCutting(step) || isFiltering(step))) || hasOthers,
      {
        filterAgain: this.filterAgain,
        mendWorkbook: this.mendWorkbook,
        getFormer: () => former?.having(this.edits, model),
        onHidden: () => {
          isHidden = true;
        },
      },
    );
    if (!result.ok) return result;
    if (way === "redo" && this.#areParted)
      isHidden ||= emptiesInVain([this.#sentSteps, kept], model, result.payload.model);
    const isNothing = !result.payload.cmd.bundle.length;
    const isWatched = kept.some(coversCells) || (this.#isShared && kept.some(movesCells));
    const come = isWatched ? contentBetween(model, result.payload.model) : undefined;
    const seen = this.#seenBy(kept);
    // Nobody would see what comes below cells that other users have merged since.
    const hidden = isNothing
      ? withheld.flatMap(({ steps }) => steps.filter((step) => isBelowMerge(model, step)))
      : isHidden
        ? kept
        : [];
    const refused = hidden.length
      ? refusedEdit(way, hidden, [])
      : isNothing
        ? (this.#refusedEdit ?? this.#wayBack.refused)
        : this.#keepsContent(model, result.payload.model, come, seen)
          ? undefined
          : refusedEdit(way, kept, []);
    // Steps that have followed what other users have done may have lost the way to a workbook that is known.
    const state = !hidden.length && (refused || this.#isShared) ? this.#leadBack(model, former) : undefined;
    // Whoever takes back a text leaves other users' rows where they are by now.
    const isSame = isMoving ? hasSameCells : showsSame;
    const known = state && (refused || !isSame(state.model, result.payload.model)) ? state : undefined;
    if (refused && !known) return this.refuse(model, refused);
    const { mended, ...made } = result.payload;
    const { change, ...done } = known ?? { ...made, change: come };
    const waited = known ? this.#wayBack : this.#wayBack.mendedWith(mended);
    const doneTwice =
      way === "undo" && this.#isDoneTwice(model, done) ? refusedEdit(way, this.#replaced, []) : undefined;
    // What is known to have been there would be wrong from any other workbook on which the steps were before.
    const unsent = known ? waited.anew(waited.steps).withholding(waited.withheld) : waited;
    const applied = { ...done, waited: unsent, ...(seen && { seen }), ...(doneTwice && { doneTwice }) };
    const edits = [idOf(applied)];
    // To redo a cut is to cut what stands there then, or nothing where other users have deleted its new place.
    const { steps: forth, refused: lost } = this.#wayForth ?? { steps: this.#sentSteps };
    const isCut = !this.#isUndone && (lost?.steps ?? forth).some(isCutting);
    // The way there may go over what other users have undone since, and would do that again.
    const isKnownForth = !isCut && !!known && this.#leadsFrom(known.model, model);
    const steps = isCut || isKnownForth ? forth : wayBackOf(model, applied);
    const next =
      this.#wayForth?.withSteps(steps, edits) ??
      WaitingSteps.takingBack(this.#isUndone ? "undo" : "redo", steps, this.#wayBack.made, edits);
    const covered = next.after(this.#wayBack, reasonOf(model, applied.cmd));
    [this.#wayBack, this.#wayForth, this.#isMoved] = [covered, waited.whileDone(edits), false];
    [this.#left, this.#comeBefore] = [kept, this.#come];
    [this.#isUndone, this.#isRebased, this.#come] = [
      !this.#isUndone,
      isKnownForth,
      this.#isUndone ? change : this.#knownOf(change),
    ];
    return ok(applied);
  }

  /** What comes of the step as long as it has to wait. */
  refuse(model: SpreadsheetModel, refused = this.#wayBack.refused ?? this.#waitingEdit): Result<AppliedEdit, Error> {
    const nothing = applyBundle(model, { bundle: [] });
    return nothing.ok ? ok({ ...nothing.payload, refused }) : nothing;
  }

  /** What waits, at its present place if it still has one. */
  get #waitingEdit(): RefusedEdit {
    const { way, steps, written } = this.#wayBack;
    const former = this.#isUndone ? this.#written : this.#replaced;
    return refusedEdit(way, [steps, written].find(({ length }) => length) ?? former, []);
  }

  /**
   * What can't be taken back counts as done by another user, for the steps that come next: what the edit has changed, or for redo that
   * this isn't there.
   */
  asLasting(model: SpreadsheetModel): Reason {
    return reasonWithout(this.#wayBack.steps, reasonOf(model, { bundle: [] }));
  }

  /**
   * Another step stays as it is because of other users' edits, and counts as a `reason` from here on. This one waits, too, if that or those have
   * taken anything from it. Returns the reason as it is in front of this step.
   */
  comeBefore(other: WorkbookEdit, reason: Reason): Reason {
    const { before, isHurt } = this.#follow(reason);
    this.#isBelowLasting = true;
    this.#isWaiting ||= isHurt || this.#wayBack.isHurtBy(other.#wayBack.preventedBy);
    return before;
  }

  /** Whether undo has brought nothing back of what the edit has deleted or emptied, since other users have done so, too. */
  #isDoneTwice(model: SpreadsheetModel, { cmd, model: next }: AppliedBundle): boolean {
    const isVain = cmd.bundle.every((step) => step.sideEffect || onlyFollows(step) || isSheetChange(step));
    if (!this.#isShared || !isVain || next.worksheet.length !== model.worksheet.length) return false;
    if (this.#sentSteps.some((step) => DELETING.includes(step.t) && !step.sideEffect)) return true;
    const written = this.#wayForth?.written ?? [];
    return written.length > 0 && written.every((step) => isEmptied(model, step));
  }

  /** Whether nothing is lost that other users have written since, wherever they have moved it. */
  #keepsContent(
    now: SpreadsheetModel,
    then: SpreadsheetModel,
    come: ContentChange | undefined,
    seen: AppliedEdit["seen"],
  ): boolean {
    if (this.#isOverOthers && seen && !replacesOnly(now, then, seen)) return false;
    // Inserted rows and columns go with nothing but what their user has put there, wherever other users' edits have brought them since.
    const { way, steps } = this.#wayBack;
    const isInsertion = way === "undo" && this.#isShared && steps.some(({ t }) => t === SheetOp.DeleteCells);
    if (isInsertion && come && !takesOnlyFrom(come, this.#written)) return false;
    // Other users' edits take care of themselves where rows or sheets are to go, but not what this user has left there.
    const isMet = this.#isBelowLasting || (this.#isShared && steps.some(coversCells));
    const isKnown = this.#come !== undefined || (this.#isBelowLasting && !this.#isUndone);
    if (isMet && isKnown && come && !takesOnly(come, this.#come)) return false;
    // Where other users have sorted rows in ways that can't be followed for sure, the step would replace or delete other cells than its own.
    // Then the other way doesn't lead back to all that stands there now.
    if (!this.#isSorted) return true;
    const again = applyKept(then, this.#wayForth?.steps ?? [], true);
    return again.ok && takesOnly(contentBetween(now, again.payload.model));
  }

  /** The way to the workbook without the edit, or with it again, if it was in that state and nothing is lost but what the edit has brought. */
  #leadBack(model: SpreadsheetModel, former: FormerStates | undefined) {
    const applied = former?.leadBack(this.edits, model);
    if (!applied) return undefined;
    const change = contentBetween(model, applied.model);
    // Cut cells aren't brought by the edit, but would go with a place that other users have deleted.
    const written = this.#isUndone || this.#come ? [] : this.#sentSteps;
    const takesOwn = takesOnly(change, this.#come) || takesOnlyFrom(change, written);
    return takesOwn ? { ...applied, change } : undefined;
  }

  /** Whether the other way leads from one workbook to just what was typed into another one. */
  #leadsFrom(now: SpreadsheetModel, then: SpreadsheetModel): boolean {
    const again = applyKept(now, this.#wayForth?.steps ?? [], true, { mendWorkbook: this.mendWorkbook });
    if (!again.ok) return false;
    // A table that has no rows left has a blank one, in which there are only formulas.
    return [...contentBetween(then, again.payload.model)].every(([content, count]) => !count || content === "=");
  }

  /** What the user has seen where steps write, unless these do more than that. Other users' undo may have brought back something else. */
  #seenBy(steps: readonly KeptInstruction[]): AppliedEdit["seen"] {
    const known = this.#isUndone ? this.#replaced : this.#written;
    if (!known.length || steps.some((step) => coversCells(step) || movesCells(step))) return undefined;
    return [...known, ...this.#left];
  }

  /** What of the content that undo has brought is gone again once the user redoes the edit, as he knows. */
  #knownOf(come: ContentChange | undefined): ContentChange | undefined {
    const gone = this.#gone;
    return gone && come && new Map([...come].map(([key, count]) => [key, Math.min(count, gone.get(key) ?? 0)]));
  }

  get #sentSteps(): readonly KeptInstruction[] {
    return this.#rollbacks.flatMap(sentSteps);
  }

  get #written(): readonly KeptInstruction[] {
    return this.#madeAgain ?? this.#sentSteps;
  }

  /** Returns what other users have done as it is in front of the edit, and whether that has taken anything from the way back. */
  #moveWayBack(remote: Reason, isBelow: boolean): { before: Reason; isHurt: boolean; mended?: Reason | undefined } {
    const back = this.#isMoved ? undefined : goBack(this.#wayBack.edits, remote);
    if (back) {
      const { steps, behind, isEditGone, areRefused, refused, mended } = back;
      this.#refusedEdit = refused;
      if (!this.#isUndone) this.#madeAgain = back.made;
      // Until all of what other users have done has come, the steps below are told of it as it is in front of this one.
      this.isGone ||= !!steps && areRefused && !this.#isUndone;
      // Cells that were cut before their place was gone can't go back there.
      const isCut = !areRefused && this.#wayBack.steps.some(isCutting);
      const waiting = isCut ? this.#wayBack.moveBehind(behind, isBelow).waiting : undefined;
      if (waiting?.refused) {
        [this.#wayBack, this.#isRebased] = [waiting, true];
        return { before: back.before, isHurt: false };
      }
      if (steps && isEditGone) this.#wayBack = this.#wayBack.anew(steps);
      else {
        const moved = this.#wayBack.moveOnTop(behind, isBelow, { before: back.before, withheld: back.withheld });
        // To redo a cut is to cut what stands there then.
        const isCutAgain = this.#isUndone && moved.steps.some(isCutting);
        this.#wayBack = steps ? (isCutAgain ? moved : moved.withSteps(steps)).withholding(back.undone) : moved;
      }
      this.#isRebased = false;
      return { before: back.before, isHurt: false, mended };
    }
    const { steps } = this.#wayBack;
    const { waiting, reason, isHurt } =
      this.#meetCut(this.#wayBack, remote, this.#isUndone) ?? this.#wayBack.moveBehind(remote, isBelow);
    [this.#wayBack, this.#isRebased] = [waiting, true];
    return { before: { getMade: () => madeBehind(steps, remote, this.doAgain), ...reason }, isHurt };
  }

  /** The steps where one of the users deletes what the other one cuts. `isAgain` says that they do the edit again. */
  #meetCut(waiting: WaitingSteps, remote: Reason, isAgain: boolean) {
    if (!this.doAgain) return undefined;
    const isDeletion = isAgain && deletionsIn(this.#sentSteps).length > 0;
    const met = (isDeletion ? deletionAfterCut : cutBeforeDeletion)(waiting.steps, remote, this.doAgain);
    return met && { ...waiting.with(remote, met), isHurt: met.hurt.length > 0 };
  }
}

/** Whether a step is to empty cells, and there is nothing in them. */
function isEmptied({ worksheet }: SpreadsheetModel, step: UpdateCells): boolean {
  const sheet = worksheet[step.path[0]];
  return (
    changesValues(step) &&
    !!sheet &&
    ![cellsOf(step.rows), sheet.sheetData].some((cells) => hasContent(cells, rangeOf(step.path)))
  );
}
