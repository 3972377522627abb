import { type EditInstruction, type EditMark, movesCells, SheetOp, type Withheld } from "@zorvy/instructions";
import { isEqual } from "@zorvy/utils";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { ALL_PARTS } from "../rebasing/CellFormats.ts";
import { isCellMove, withCellsBack } from "../rebasing/cellMoves.ts";
import { asCutting, isCutting, withLinesMarked } from "../rebasing/cutCells.ts";
import { withHeaders } from "../rebasing/filteredColumns.ts";
import { restoresFormulas } from "../rebasing/fitFormulas.ts";
import { withFormerNames } from "../rebasing/formerName.ts";
import { hiddenBy, isBelowMerge } from "../rebasing/hiddenCells.ts";
import { withLentFormats } from "../rebasing/lentFormats.ts";
import { givesStyle } from "../rebasing/lineFormats.ts";
import { asResults, changesIn, changesValues, hold, isNewer } from "../rebasing/newerCells.ts";
import { withOtherNames } from "../rebasing/newNames.ts";
import { makesPlace, withGrowth, withRowsTaken } from "../rebasing/newRows.ts";
import { withRowPlaces } from "../rebasing/overSorting.ts";
import { type MadeEdit, type Reason, reasonOf } from "../rebasing/Reason.ts";
import { reasonWithout } from "../rebasing/rebaseEdits.ts";
import { amongDeleted } from "../rebasing/shiftOverShift.ts";
import { shiftsFirst } from "../rebasing/shiftsFirst.ts";
import { applyKept, type MendWorkbook } from "./applyKept.ts";
import { partBy, released, writesCells } from "./Covers.ts";
import { cutBeforeDeletion, cutInTime, type DoAgain, mayMeetCut } from "./cutInTime.ts";
import { withDeletedTwice } from "./doneAgain.ts";
import { idOf, keepSent, sentSteps, withMark, withoutMark } from "./editMark.ts";
import type { FormerStates, PathStep } from "./FormerStates.ts";
import type { FilterAgain } from "./filterBehind.ts";
import { inFull } from "./inFull.ts";
import { emptiesInVain, mergedBy, mergesInVain, partsNeighbours } from "./mergedBy.ts";
import { type KeptInstruction, keep } from "./namedItems.ts";
import { goBack, type ReasonBehind, wayBackOf } from "./ReasonBehind.ts";
import { lostToTell, type RefusedEdit, refusedEdit } from "./RefusedEdit.ts";
import { removedWork, replacedWork } from "./replacedWork.ts";
import { type ContentChange, contentBetween, coversCells, replacesOnly, takesOnly } from "./shownContent.ts";
import { WaitingSteps } from "./WaitingSteps.ts";
import type { AppliedEdit } from "./WorkbookEdit.ts";

interface MadeBehind {
  readonly applied: AppliedEdit | undefined;
  /** The edit as it is then. */
  readonly edit: UnconfirmedEdit | undefined;
  readonly reasons: readonly ReasonBehind[];
  /** What other users have made impossible just now: all of the edit, or the name that it has given to something. */
  readonly refused: RefusedEdit | undefined;
  /** What other users have left no place for, or all of an edit that they have made impossible. */
  readonly lost: readonly EditInstruction[];
  /** What of that is missing beside the cells. It comes back once the others take back what they have done. */
  readonly replaced?: RefusedEdit | undefined;
}

interface Rebased {
  readonly waiting: WaitingSteps;
  readonly behind: readonly Reason[];
  readonly lost: readonly EditInstruction[];
  readonly refused?: RefusedEdit | undefined;
  readonly replaced?: RefusedEdit | undefined;
  /** What the edit that it takes back has withheld. */
  readonly undone?: readonly Withheld[];
}

/** An edit that is applied in this page only. Where other users turn out to have been faster, it is made again behind theirs. */
export class UnconfirmedEdit {
  /** As it is sent. */
  readonly bundle: readonly EditInstruction[];
  readonly rollback: readonly EditInstruction[];
  readonly #waiting: WaitingSteps;
  /** What undo or redo may let go of, where it moves or merges cells: what it did away with when the user saw it. */
  readonly #gone: ContentChange | undefined;
  /** The same where it only writes. */
  readonly #seen: AppliedEdit["seen"];
  #json: unknown;

  constructor(
    before: SpreadsheetModel,
    applied: AppliedEdit,
    private readonly id = idOf(applied),
    private readonly removed = applied.cmd.bundle[0]?.mark?.removed ?? [],
  ) {
    const { model, cmd, rollback, seen } = applied;
    this.#seen = seen;
    const bundle = withoutMark(cmd.bundle);
    this.rollback = rollback.bundle;
    const waited = applied.waited ?? waitedBefore(cmd.bundle[0]?.mark);
    const changesOf = changesIn(before, Infinity);
    // Undo and redo leave alone what other users have written, whoever hears of the other first.
    const field = waited.edits.length ? "changed" : "changes";
    const isCalculated = isCalculation(bundle);
    // Cells leave their place with all that other users put there meanwhile.
    const left = bundle.flatMap((step) => (step.t === SheetOp.UpdateCells && step.cutOptions ? [step.cutOptions] : []));
    const isLeaving = (step: EditInstruction) => left.some(({ srcPath }) => isEqual(srcPath, step.path));
    const named = withFormerNames(before, inFull(before, bundle)).map((step) => withHeaders(step, () => model));
    const isShifting = bundle.some(movesCells);
    const isMoving = isShifting || left.length > 0;
    const kept = withRowPlaces(withCellsBack(named, before)).map((step) => {
      if (isNewer(step) || isCutting(step)) return keep(step, [model, before]);
      if (isCalculated && step.t === SheetOp.UpdateCells && step.sparse)
        return keep(asResults(step, changesOf(step)), [model, before]);
      const changes = step.sideEffect && !restoresFormulas(step) ? undefined : changesOf(step);
      if (step.t === SheetOp.UpdateElement) return keep(isShifting ? step : withGrowth(step, before), [model, before]);
      if (step.t === SheetOp.InsertElement) return keep(withOtherNames(step, before), [model, before]);
      if (givesStyle(step)) return keep({ ...step, [field]: changes }, [model, before]);
      if (step.t !== SheetOp.UpdateCells || changes === undefined) return keep(step, [model, before]);
      const cut = asCutting(isMoving ? step : withLentFormats(step, model, changes), rollback.bundle);
      return keep({ ...cut, [field]: isLeaving(step) ? ALL_PARTS : changes }, [model, before]);
    });
    const hidden = waited.edits.length ? [] : bundle.flatMap(hiddenBy).map(hold);
    const steps = shiftsFirst(withLinesMarked([...kept, ...hidden]));
    this.#waiting = waited.withSteps(steps);
    if (waited.edits.length && steps.some(coversCells)) this.#gone = contentBetween(model, before);
    keepSent(applied, steps);
    this.bundle = this.#marked(bundle);
  }

  /** Whether it only brings back what was there before. */
  get isUndo(): boolean {
    return this.#waiting.way === "undo";
  }

  /** What takes it away for a while, for other users' edits to come below it. */
  get asTakenBack(): PathStep {
    const { bundle, rollback } = this;
    return { mark: bundle[0]?.mark, cmd: { bundle: rollback }, rollback: { bundle: withoutMark(bundle) } };
  }

  /** The bundle for a place that keeps only plain values. It is always the same one. */
  get asJson(): unknown {
    return (this.#json ??= JSON.parse(JSON.stringify(this.bundle)));
  }

  /**
   * Makes the edit on a workbook to which other users' bundles have led, from the one that it was made for. Returns these as they are
   * behind it. Nothing is applied where they have made it impossible. Without `doAgain`, cells that are cut may lose what belongs to them,
   * and without `filterAgain` filters may hide other rows than they should. Undo and redo let all places be as in one of the `former` states, if
   * the same edits stood in that.
   */
  makeBehind(
    reasons: readonly Reason[],
    model: SpreadsheetModel,
    doAgain?: DoAgain,
    filterAgain?: FilterAgain,
    mendWorkbook?: MendWorkbook,
    former?: FormerStates,
  ): MadeBehind {
    const {
      waiting: rebased,
      behind,
      lost,
      refused,
      replaced,
      undone = [],
    } = this.#takeBackBehind(reasons) ?? this.#rebase(reasons, doAgain);
    const { edits } = this.#waiting;
    const isVain = rebased.way !== "undo" && mergesInVain(model, rebased.steps);
    let isHidden = false;
    const result = applyKept(model, isVain ? [] : rebased.steps, true, {
      filterAgain,
      mendWorkbook,
      reasons,
      getFormer: () => (edits.length ? former?.having(edits, model) : undefined),
      onHidden: () => {
        isHidden = true;
      },
    });
    if (
      isVain ||
      isHidden ||
      !result.ok ||
      (reasons.some(partsNeighbours) &&
        emptiesInVain([this.#waiting.steps, rebased.steps], model, result.payload.model)) ||
      !this.#keepsContent(reasons, model, result.payload.model)
    ) {
      const [first, ...rest] = reasons;
      const reasonsWithout = first ? [reasonWithout(this.#waiting.steps, first), ...rest] : [];
      const refused = refusedEdit(this.#waiting.way, this.#waiting.steps, reasons);
      const behindNothing = this.#asBehind(
        reasons,
        reasonsWithout,
        { isEditGone: true, isRefused: true, refused, made: [], withheld: [], undone },
        () => [],
      );
      const lost = mergedBy(this.#waiting.steps).length ? [] : this.bundle;
      return { applied: undefined, edit: undefined, reasons: behindNothing, refused, lost };
    }
    const { mended, ...done } = result.payload;
    const waiting = rebased.mendedWith(mended);
    const applied = { ...done, waited: waiting, ...(this.#seen && { seen: this.#seen }) };
    const whole = waiting.refused;
    const isGone = !!whole && !waiting.withheld.length && !applied.cmd.bundle.length;
    const isRefused = !!(whole ?? refused) && applied.cmd.bundle.every((step) => step.sideEffect);
    const { withheld } = waiting;
    const removed = [...this.removed, ...removedWork(reasons, applied.cmd.bundle)];
    const edit = isGone ? undefined : new UnconfirmedEdit(model, applied, this.id, removed);
    const made = sentSteps(applied.rollback);
    const state = { isEditGone: isGone, isRefused, refused: whole, made, withheld, undone, mended };
    const taken = behind.map((reason) => ({ ...reason, bundle: withRowsTaken(reason.bundle, applied.cmd.bundle) }));
    let wayBack: readonly KeptInstruction[] | undefined;
    return {
      applied,
      edit,
      reasons: this.#asBehind(reasons, taken, state, () => (wayBack ??= wayBackOf(model, applied))),
      refused: whole && !this.#waiting.refused ? whole : refused,
      lost: [...lost, ...this.#hiddenAgain(waiting, model)],
      replaced,
    };
  }

  /** What undo or redo has brought below cells that other users have just merged. */
  #hiddenAgain({ way, withheld }: WaitingSteps, model: SpreadsheetModel): readonly EditInstruction[] {
    const known = new Set(this.#waiting.withheld.map(({ by }) => by));
    const added = way === "new" ? [] : withheld.filter(({ by }) => !known.has(by));
    return added.flatMap(({ steps }) => steps.filter((step) => isBelowMerge(model, step)));
  }

  /** Whether undo or redo loses nothing that its user hasn't seen. What other users have just typed is offered to them instead. */
  #keepsContent(reasons: readonly Reason[], now: SpreadsheetModel, then: SpreadsheetModel): boolean {
    if (this.#gone) return takesOnly(contentBetween(now, then), this.#gone);
    return !this.#seen || !reasons.some(({ mark }) => mark?.takesBack) || replacesOnly(now, then, this.#seen);
  }

  #marked(bundle: readonly EditInstruction[]): readonly EditInstruction[] {
    const { edits, withheld, refused } = this.#waiting;
    if (refused && !withheld.length) return bundle;
    if (!edits.length && !withheld.length && isCalculation(bundle)) return bundle;
    return withMark(bundle, {
      id: this.id,
      ...(edits.length > 0 && { takesBack: edits }),
      ...(withheld.length > 0 && { withheld }),
      ...(this.removed.length > 0 && { removed: this.removed }),
    });
  }

  /** Undo and redo take back what has become of the edit, and so bring back what other users have written below it. */
  #takeBackBehind(reasons: readonly Reason[]): Rebased | undefined {
    const { edits } = this.#waiting;
    const ways = reasons.flatMap((reason) => goBack(edits, reason) ?? []);
    const steps = ways.at(-1)?.steps;
    if (!steps) return undefined;
    const waiting = ways.reduce((steps, { behind }) => steps.moveOnTop(behind), this.#waiting);
    const { withheld, undone } = ways.at(-1)!;
    const behind = ways.map(({ before }) => before);
    return { waiting: waiting.anew(steps).withholding(undone), behind, lost: [], undone: withheld };
  }

  #rebase(reasons: readonly Reason[], doAgain: DoAgain | undefined): Rebased {
    let waiting = this.#waiting;
    // Cells that were to be cut are still there.
    const isCut = waiting.steps.some(isCutting);
    const lost: EditInstruction[] = [];
    const takenBack = new Set(reasons.flatMap(({ mark }) => mark?.takesBack ?? []));
    let refused: RefusedEdit | undefined;
    let replaced: RefusedEdit | undefined;
    const behind = reasons.map((remote, at): Reason => {
      const before = waiting;
      const met = doAgain && this.#cutInTime(waiting, remote, doAgain);
      const moved = met
        ? waiting.with(remote, met)
        : waiting.moveBehind(withDeletedTwice(remote, waiting.steps, this.id));
      waiting = moved.waiting;
      const told = lostToTell(moved.lost, remote);
      if (told.length) refused ??= refusedEdit(waiting.way, told, reasons.slice(at));
      // Who has coloured a cell has not written what stands in it.
      if (!isCut && !takenBack.has(remote.mark?.id ?? "")) {
        lost.push(...moved.lost.filter(changesValues));
        const work = before.way === "undo" ? [] : replacedWork(moved.lost, before.steps, remote);
        if (work.length) replaced ??= refusedEdit(waiting.way, work, reasons.slice(at));
      }
      const bundle = before.way === "new" ? openBehind(before.steps, moved.reason) : moved.reason.bundle;
      const placed = amongDeleted(bundle, remote.bundle, before.steps, this.id);
      return { ...moved.reason, bundle: placed, getMade: () => madeBehind(before.steps, remote, doAgain) };
    });
    return { waiting, behind, lost, refused, replaced };
  }

  #cutInTime(waiting: WaitingSteps, reason: Reason, doAgain: DoAgain) {
    if (waiting.edits.length) return cutBeforeDeletion(waiting.steps, reason, doAgain, this.id);
    const { bundle, getMade } = reason;
    const isMet = waiting.steps.some(isCutting)
      ? bundle.some(mayMeetCut)
      : waiting.steps.some(mayMeetCut) && bundle.some(isCellMove);
    const theirs = isMet ? getMade?.() : undefined;
    const own = theirs && applyKept(theirs.before, waiting.steps, true);
    return theirs && own?.ok ? cutInTime(own.payload, this.id, theirs, doAgain) : undefined;
  }

  #asBehind(
    before: readonly Reason[],
    behind: readonly Reason[],
    state: Pick<ReasonBehind, "isEditGone" | "isRefused" | "refused" | "made" | "withheld" | "undone" | "mended">,
    getWayBack: () => readonly KeptInstruction[],
  ): readonly ReasonBehind[] {
    // Rows that tables have got are apart from what other users have done, since they stay when these take that back.
    const all = state.mended ? [...behind, state.mended] : behind;
    return all.map(({ bundle, names, mark, getMade }, at) => ({
      bundle,
      names,
      ...(getMade && { getMade }),
      ...(mark && { mark }),
      edit: this.id,
      ...state,
      ...(at === all.length - 1 ? { getWayBack } : { mended: undefined }),
      before: before[at] ?? { bundle: [], names },
    }));
  }
}

/** Another user's edit as it would be behind these steps. */
export function madeBehind(
  steps: readonly KeptInstruction[],
  { getMade }: Reason,
  doAgain: DoAgain | undefined,
): MadeEdit | undefined {
  const theirs = getMade?.();
  const own = theirs && applyKept(theirs.before, steps, true);
  if (!own?.ok) return undefined;
  const before = own.payload.model;
  const reasons = [reasonOf(theirs!.before, own.payload.cmd)];
  const { applied, edit } = new UnconfirmedEdit(theirs!.before, theirs!).makeBehind(reasons, before, doAgain);
  return applied && edit && { ...applied, before, cmd: { bundle: edit.bundle } };
}

/** What another user's edit does behind new steps, without the cells that these have written above it. */
function openBehind(steps: readonly KeptInstruction[], { bundle }: Reason): readonly EditInstruction[] {
  const isInPlace =
    !bundle.some(makesPlace) &&
    steps.every((step) => !movesCells(step) && (step.t !== SheetOp.UpdateCells || writesCells(step)));
  return isInPlace ? partBy(bundle, released(steps).filter(writesCells)).open : bundle;
}

/** What a closed page has left says by itself what it takes back. */
function waitedBefore(mark: EditMark | undefined): WaitingSteps {
  return WaitingSteps.of([], mark?.takesBack, mark?.withheld);
}

/** What a calculation has written is nobody's edit, and nobody takes it back. */
function isCalculation(bundle: readonly EditInstruction[]): boolean {
  return bundle.every((step) => step.sideEffect);
}
