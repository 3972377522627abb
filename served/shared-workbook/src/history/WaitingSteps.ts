import { type EditInstruction, movesCells, SheetOp, type UpdateCells, type Withheld } from "@zorvy/instructions";
import { isEqual } from "@zorvy/utils";
import { isCellMove } from "../rebasing/cellMoves.ts";
import { onlyFollows } from "../rebasing/followedFields.ts";
import { renamingsBetween } from "../rebasing/freeSheetNames.ts";
import { asGivingBack } from "../rebasing/givenBack.ts";
import { areHidden } from "../rebasing/hiddenCells.ts";
import { makesPlace, placesMade } from "../rebasing/newRows.ts";
import {
  atPlace,
  type ElementInstruction,
  isElementInstruction,
  isIndexStep,
  listChangeOf,
  placeOf,
} from "../rebasing/overElements.ts";
import { isSorting } from "../rebasing/overSorting.ts";
import { concernsOthers, namesAfter, type Reason, renamingOf } from "../rebasing/Reason.ts";
import { markBehind, rebaseEdits, reversalOf } from "../rebasing/rebaseEdits.ts";
import { linesWithin, thenDeleting } from "../rebasing/shiftOverShift.ts";
import { Covers, held, partBy, released, writesCells } from "./Covers.ts";
import { doneAgain, isWriting, thenTaking, withGiven } from "./doneAgain.ts";
import { asDue, isDueSorting } from "./dueSortings.ts";
import { isCover, isReplaced, type Meeting } from "./Meeting.ts";
import { type KeptInstruction, keptFromJson } from "./namedItems.ts";
import { inFrontOf, isMadeBehind } from "./ReasonBehind.ts";
import { isToldWhenLost, lostToTell, type RefusedEdit, refusedEdit, type Way } from "./RefusedEdit.ts";
import { withReaders } from "./readersOfInserted.ts";

type Steps = readonly KeptInstruction[];

/** What nobody has taken back before so many other users have followed counts as there for good. */
const REMEMBERED = 100;

interface State {
  readonly way: Way;
  /** With the cells that are hidden for now. */
  readonly steps: Steps;
  readonly edits: readonly string[];
  /** The ids of the edits that take back what the steps would do, if others than `edits`. */
  readonly takers?: readonly string[] | undefined;
  /** All ids under which other users may have left something to the steps. */
  readonly names: readonly string[];
  /** The ids under which the edit was made first. */
  readonly made: readonly string[];
  readonly covers: Covers;
  readonly left: readonly Withheld[];
  /** It begins with an edit that has taken something from the steps, which were in the `first` state before. */
  readonly met: readonly Meeting[];
  readonly first?: State;
  /** The last state in which the steps were made from what had become of their edit. It had met the first of these others. */
  readonly renewed?: State;
}

/**
 * Instructions that wait while other users edit the workbook. What is taken back of that counts as never done: the steps are again what
 * they would be without it.
 */
export class WaitingSteps {
  private constructor(private readonly state: State) {}

  /** `left` is what they have withheld already. */
  static of(steps: Steps, edits: readonly string[] = [], left: readonly Withheld[] = []): WaitingSteps {
    const way = edits.length ? "redo" : "new";
    return new WaitingSteps({ way, steps, edits, names: edits, made: [], covers: Covers.none, left, met: [] });
  }

  /** Steps that undo or redo the edit that was made under these ids. */
  static takingBack(way: "undo" | "redo", steps: Steps, made: readonly string[], edits = made): WaitingSteps {
    const state = { way, edits, names: edits, made, covers: Covers.none, left: [], met: [] };
    return new WaitingSteps({ ...state, steps: held(steps) });
  }

  get way(): Way {
    return this.state.way;
  }

  /** The ids of the edits that they take back, newest first. */
  get edits(): readonly string[] {
    return this.state.edits;
  }

  /**
   * The same after `done`, which was the other way. Only that may have met what other users have written above cells that follow the edit by
   * themselves, as formulas do.
   */
  after(done: WaitingSteps, reason: Reason): WaitingSteps {
    return new WaitingSteps({ ...this.state, covers: this.state.covers.and(done.state.covers.behind(reason)) });
  }

  /** The same steps while those are done that take back what they do. */
  whileDone(takers: readonly string[]): WaitingSteps {
    return new WaitingSteps({ ...this.state, takers });
  }

  get made(): readonly string[] {
    return this.state.made;
  }

  /** What they do now. */
  get steps(): Steps {
    return this.#parts.open;
  }

  /** The cells that they write, also where other users have written above them. */
  get written(): readonly UpdateCells[] {
    return released(this.state.steps).filter(writesCells);
  }

  /** The same for other edits, which may say more than before where nothing is hidden. */
  withSteps(steps: Steps, edits = this.edits): WaitingSteps {
    const { state } = this;
    if (state.way === "new") return new WaitingSteps({ ...state, steps });
    const hidden = this.#parts.hidden.flatMap((below) => below.steps);
    const names = edits === this.edits ? state.names : [...edits, ...state.names];
    const last = state.renewed?.met.length === state.met.length ? state.renewed.renewed : state.renewed;
    const takers = edits === this.edits ? state.takers : undefined;
    const renewed = { ...state, steps: held([...steps, ...hidden]), edits, takers, names, renewed: last };
    return new WaitingSteps(state.met.length ? { ...renewed, renewed } : renewed);
  }

  /** The same for steps that already say what becomes of them if other users take back what they have done. */
  anew(steps: Steps): WaitingSteps {
    return new WaitingSteps({ ...this.withSteps(steps).state, met: [], first: undefined, renewed: undefined });
  }

  /** The same for steps that also leave out what the edit that they bring back has withheld. */
  withholding(withheld: readonly Withheld[]): WaitingSteps {
    const { state } = this;
    const known = new Set(state.left.map(firstOf));
    const more = withheld.filter((due) => !known.has(firstOf(due)));
    return more.length ? new WaitingSteps({ ...state, left: [...state.left, ...more] }) : this;
  }

  /** `taker` is the edit as it was in front of other own steps, if it has taken something from these. */
  moveBehind(reason: Reason, isBelow = isMadeBehind(reason, this.made), taker?: Reason) {
    const { state } = this;
    const { reason: behind, lost, bundle, isHurt, isGivenUp } = this.#rebase(reason);
    const without = this.#without(reason);
    if (without) {
      const restored = without.#withPlacesOf(bundle);
      return { waiting: restored, reason: this.#returning(restored, reason, behind, bundle), lost: [], isHurt };
    }
    // Nothing is due to steps that can't be done.
    const given = isGivenUp || this.#metSinceDone.some(({ refused }) => refused) ? [] : this.#givenBy(reason, bundle);
    const below = state.way === "undo" && (isBelow || state.covers.isAbove(reason)) ? this.#below(reason, behind) : [];
    const next = this.#meet(reason, isBelow, this.#with([...below, ...given], bundle, reason));
    const whole = isGivenUp ? asNew(behind, state.way) : given.length ? thenGiving(behind, given) : behind;
    const left = state.left.length ? markBehind({ id: "", withheld: state.left }, behind).withheld! : state.left;
    const isMoved = bundle !== state.steps && reason.bundle.some(isCellMove);
    if (!state.met.length && !isHurt && !isMoved && !given.length && !taker)
      return { waiting: new WaitingSteps({ ...next, left }), reason: whole, lost, isHurt };
    const isTold = state.way === "new" && lostToTell(lost, reason).length > 0;
    const again = isHurt && !isGivenUp ? doneAgain(this.steps, reason) : [];
    const hurt = isTold ? again.filter((step) => !isToldWhenLost(step)) : again;
    const back = hurt.length ? this.#backBehind(reason, bundle) : [];
    const refused = isGivenUp ? state.steps : undefined;
    const isFinal = isTold || (isGivenUp && state.way === "new");
    const meeting = { reason, behind: whole, back, hurt, isBelow, refused, isFinal, hasGiven: given.length > 0 };
    const front = taker && plain(inFrontOf(taker));
    return { waiting: this.#remember({ ...next, left }, { ...meeting, taker: front }), reason: whole, lost, isHurt };
  }

  /** The same behind an edit with which they can be had in another way. `back` and `hurt` are for the time when that is taken back. */
  with(reason: Reason, { steps, behind, back, hurt }: Pick<Meeting, "behind" | "back" | "hurt"> & { steps: Steps }) {
    const { state } = this;
    const left = state.left.length ? markBehind({ id: "", withheld: state.left }, behind).withheld! : state.left;
    const waiting = this.#remember({ ...state, steps, left }, { reason, behind, back, hurt, isBelow: false });
    return { waiting, reason: behind, lost: [] };
  }

  /**
   * The same where the edit that they take back has been made anew on top of what other users have done. `steps` take that back, and lead to
   * where this is `before`.
   */
  moveOnTop(
    reason: Reason,
    isBelow = isMadeBehind(reason, this.made),
    {
      steps,
      before,
      withheld = [],
    }: { readonly steps?: Steps | undefined; readonly before?: Reason; readonly withheld?: readonly Withheld[] } = {},
  ): WaitingSteps {
    const { bundle, reason: behind } = rebaseEdits(this.state.steps, reason);
    const next = this.#meet(reason, isBelow, bundle);
    const hasTaken = withheld.some(({ by }) => by === reason.mark?.id);
    const meeting = { reason, behind: before ?? behind, back: [], hurt: [], isBelow, hasTaken };
    const moved = this.#without(reason) ?? this.#remember(next, meeting);
    return steps ? moved.withSteps(steps) : moved;
  }

  /** The same where tables have got rows behind the steps. What is withheld finds its place among these, too. */
  mendedWith(rows: Reason | undefined): WaitingSteps {
    const { state } = this;
    if (!rows || !(state.met.length || state.left.length)) return this;
    const left = markBehind({ id: "", withheld: state.left }, rows).withheld ?? [];
    const meeting = { reason: { ...rows, bundle: [] }, behind: rows, back: [], hurt: [], isBelow: false };
    return this.#remember({ ...state, left }, meeting);
  }

  /** What they were before other users have made them impossible. */
  get refused(): RefusedEdit | undefined {
    const met = this.#metSinceDone;
    const at = met.findIndex(({ refused }) => refused);
    const reasons = met.slice(at).map(({ reason }) => reason);
    return at < 0 ? undefined : refusedEdit(this.way, met[at]!.refused!, reasons);
  }

  /** The ids of the edits that have done so. */
  get preventedBy(): readonly string[] {
    return this.#metSinceDone.flatMap(({ refused, reason }) => (refused && reason.mark ? reason.mark.id : []));
  }

  /** Whether an own edit would make the steps impossible for the time when other users have taken back what is in their way now. */
  needs(own: Reason): boolean {
    const met = this.#metSinceDone;
    const since = met.slice(met.findIndex(({ refused }) => refused));
    const refused = since[0]?.refused;
    if (!refused) return false;
    const bundle = since.flatMap(({ reason }) => reason.bundle);
    const back = reversalOf(bundle, since[0]!.reason.names);
    return rebaseEdits(refused, rebaseEdits(back, own).reason).isGivenUp;
  }

  /** Whether any of these edits has taken something from the steps. */
  isHurtBy(edits: readonly string[]): boolean {
    return this.#metSinceDone.some(({ reason, hurt }) => hurt.length > 0 && edits.includes(reason.mark?.id ?? ""));
  }

  /** What is left out of the steps because of others, in the workbook that the steps lead to. */
  get withheld(): readonly Withheld[] {
    const { met, left } = this.state;
    const since = met.findLastIndex(({ refused }) => refused);
    const withheld = met.flatMap(({ reason, back, hurt }, at) => {
      if (!hurt.length || !reason.mark?.id || at < since) return [];
      let due: Withheld | undefined = { by: reason.mark.id, back, steps: hurt };
      for (const { behind } of met.slice(at + 1)) {
        [due] = markBehind({ id: "", withheld: [due] }, behind).withheld!;
        if (!due) return [];
      }
      return due.steps.length || due.former ? due : [];
    });
    return [...left, ...withheld, ...this.#parts.hidden.filter(({ by }) => by)];
  }

  /**
   * An edit as it is behind steps that redo another one: what it has written below that is hidden, and due once `id` is taken
   * back.
   */
  hide(reason: Reason, id: string): Reason {
    const { covers, steps } = this.state;
    const { mark, bundle } = reason;
    if (!mark || !covers.isAbove(reason)) return reason;
    const cells = released(steps).filter(writesCells);
    const parts = partBy(bundle, cells);
    const hidden = [...parts.hidden];
    const withheld = (mark.withheld ?? []).flatMap((due) => {
      if (!covers.includes(due.by)) return due;
      const { open, hidden: below } = partBy(due.steps, cells);
      hidden.push(...below);
      return open.length ? { ...due, steps: open } : [];
    });
    if (!hidden.length) return reason;
    return {
      ...reason,
      bundle: parts.open,
      mark: { ...mark, withheld: [...withheld, { by: id, back: [], steps: hidden }] },
    };
  }

  /** What other users have done since the steps were last made from their edit. What had made them impossible before no longer does. */
  get #metSinceDone(): readonly Meeting[] {
    const { met, renewed } = this.state;
    return renewed?.steps.length ? met.slice(renewed.met.length) : met;
  }

  get #parts(): ReturnType<Covers["part"]> {
    const { way, steps, covers } = this.state;
    return way === "new" ? { open: steps, hidden: [] } : covers.part(released(steps));
  }

  /** The same for elements that stand where these steps say. They may return from another sheet to another place in their list. */
  #withPlacesOf(steps: Steps): WaitingSteps {
    const { state } = this;
    const others = steps.filter(isElementInstruction);
    const gone: ElementInstruction[] = [];
    const placed = state.steps.map((step) => {
      if (!isElementInstruction(step)) return step;
      const passed = others.splice(0, others.findIndex((other) => isAlike(other, step)) + 1);
      const found = passed.pop();
      gone.push(...passed.filter(listChangeOf));
      return found && !gone.some((other) => isOfSameList(other, step)) ? atPlace(step, placeOf(found)) : step;
    });
    // Without some of the steps, or in another order, they count otherwise.
    const isWhole = !state.steps.some((step, at) => isElementInstruction(step) && placed[at] === step);
    return isWhole ? new WaitingSteps({ ...state, steps: placed }) : this;
  }

  /** What takes an edit back, as it is behind these steps. */
  #backBehind({ bundle, names }: Reason, steps: readonly EditInstruction[]): readonly EditInstruction[] {
    const own = { bundle: steps.filter(changesPlaces), names: bundle.reduce(namesAfter, names) };
    return rebaseEdits(reversalOf(bundle, names), own).bundle;
  }

  /** Steps that also do something else at their end. What that writes takes the place of what they have written there. */
  #with(more: Steps, steps: Steps, reason: Reason): Steps {
    const all = more.every(writesCells) ? [...steps, ...more] : withGiven(steps, more, reason);
    if (this.state.way === "new") return all;
    const isInPlace = more.length > 0 && more.every(writesCells) && !steps.some(movesCells);
    return held(isInPlace ? [...partBy(released(steps), more).open, ...more] : all);
  }

  #rebase(reason: Reason): ReturnType<typeof rebaseEdits> {
    const { edits, takers, names } = this.state;
    const steps = this.#facing(reason);
    const outdated = givenTo(names, reason).some(isSorting) ? steps.filter(isDueSorting) : [];
    if (!outdated.length) return rebaseEdits(steps, reason, edits, takers);
    const open = steps.filter((step) => !isDueSorting(step));
    const rebased = rebaseEdits(open, reason, edits, takers);
    const bundle = [...reversalOf(outdated, reason.names), ...rebased.reason.bundle];
    return { ...rebased, reason: { ...rebased.reason, bundle } };
  }

  /** The steps as they meet an edit. The covers tell what is written above them, unless that also moves cells. */
  #facing(reason: Reason): Steps {
    const { way, steps } = this.state;
    const open = way !== "new" && reason.bundle.some(movesCells) ? released(steps) : steps;
    return way === "undo" ? open : withReaders(open, reason);
  }

  /** What an edit has written below the cells of the steps, as it is behind these. */
  #below({ bundle }: Reason, behind: Reason): Steps {
    const { hidden } = partBy(released(this.state.steps), bundle.filter(writesCells));
    return hidden.length ? partBy(behind.bundle, hidden as UpdateCells[]).hidden : [];
  }

  /** What an edit has left to the steps. Cells that are cut again take along what stands there, and need nothing of that. */
  #givenBy(reason: Reason, behind: Steps = []): Steps {
    const { way, steps, names } = this.state;
    const given = givenTo(names, reason, behind);
    const isCut = way === "redo" && steps.some((step) => step.t === SheetOp.UpdateCells && step.cutOptions);
    return isCut ? given.filter((step) => !writesCells(step)) : given;
  }

  #meet(reason: Reason, isBelow: boolean, steps: Steps): State {
    const { state } = this;
    if (state.way === "new") return { ...state, steps };
    const isNew = !isBelow && state.covers.isNew(reason);
    const moved = state.covers.behind(reason);
    const covers = isNew ? moved.with(reason, released(state.steps)) : moved;
    if (covers.size <= REMEMBERED) return { ...state, steps, covers };
    const { open } = covers.oldest.part(released(steps));
    return { ...state, steps: held(open), covers: covers.withoutOldest };
  }

  #remember(next: State, { reason, behind, taker, ...more }: Omit<Meeting, "isMoving">): WaitingSteps {
    const { met, first = this.state } = this.state;
    if (met.length === REMEMBERED) return new WaitingSteps({ ...next, first: undefined, renewed: undefined, met: [] });
    const isMoving = [...(taker ?? inFrontOf(reason)).bundle, ...reason.bundle].some(
      (step) => changesPlaces(step) || isSorting(step) || isCellMove(step) || areHidden(step),
    );
    return new WaitingSteps({
      ...next,
      first,
      met: [...met, { reason: plain(reason), behind: plain(behind), taker, isMoving, ...more }],
    });
  }

  /** An edit as it is behind these steps, which do more again because of it. */
  #returning(restored: WaitingSteps, reason: Reason, behind: Reason, bundle: readonly EditInstruction[]): Reason {
    const [structure, left] = [restored.state.steps.filter(changesPlaces), bundle.filter(changesPlaces)];
    if (isEqual(structure.map(placesIn), left.map(placesIn))) {
      const namesNow = reason.bundle.reduce(namesAfter, reason.names);
      const [old, names] = [left, structure].map((steps) => steps.reduce(namesAfter, namesNow));
      return { ...behind, bundle: [...behind.bundle, ...renamingsBetween(old!, names!)] };
    }
    const lines = linesWithin(structure, left.length ? this.#backOver(reason) : []);
    if (lines) return { ...behind, bundle: [...behind.bundle, ...lines] };
    if ([...structure, ...left].every(({ t }) => t === SheetOp.DeleteCells)) {
      const more = rebaseEdits(structure, { bundle: left, names: reason.names }).bundle;
      return { ...behind, bundle: more.reduce(thenDeleting, behind.bundle) };
    }
    // What both begin with stays as it is: nobody below may lose anything to a row that goes and comes back at once.
    const parting = structure.findIndex((step, at) => !left[at] || !isEqual(placesIn(step), placesIn(left[at])));
    const common = parting < 0 ? structure.length : parting;
    const names = [...reason.bundle, ...left.slice(0, common)].reduce(namesAfter, reason.names);
    const more = [...reversalOf(left.slice(common), names), ...structure.slice(common)];
    return { ...behind, bundle: more.reduce((all, step) => thenTaking(all, step, names), behind.bundle) };
  }

  #isTakenBack(meeting: Meeting, reason: Reason): boolean {
    return takesBack(reason, meeting) && (this.state.way === "new" ? !meeting.isFinal : !isCover(meeting));
  }

  /** What other users' undo takes back of what they have done, as it is behind the steps. */
  #backOver(reason: Reason): readonly EditInstruction[] {
    return this.state.met.reduce<readonly EditInstruction[]>((back, meeting) => {
      const past = rebaseEdits(back, meeting.behind);
      const { bundle, names } = past.reason;
      return this.#isTakenBack(meeting, reason) ? [...past.bundle, ...reversalOf(bundle, names)] : past.bundle;
    }, []);
  }

  /** The steps without what other users' undo has taken back. Nothing if they have met none of that. */
  #without(reason: Reason): WaitingSteps | undefined {
    const { way, met, first, edits, takers, names: ownNames, left } = this.state;
    const gone = reason.mark?.takesBack ?? [];
    const isGone = (meeting: Meeting) => this.#isTakenBack(meeting, reason);
    // Cells that are cut again take along what stands there by now.
    if (!met.some(isGone) || reason.bundle.some((step) => isCellMove(step) && step.cutOptions)) return undefined;
    // What former steps would become by now may differ from what has become of their edit.
    let { renewed } = this.state;
    const count = renewed?.met.length ?? 0;
    const isAnyReplaced = met.slice(0, count).some((meeting) => !isGone(meeting) && isReplaced(meeting));
    if (isAnyReplaced && !met.slice(count).some(isGone)) return undefined;
    while (renewed && renewed.met.length > met.findIndex(isGone)) ({ renewed } = renewed);
    const start = renewed ? { ...renewed, renewed } : first!;
    let waiting = new WaitingSteps({ ...start, edits, takers, names: ownNames, left });
    let back: readonly EditInstruction[] = [];
    const idle: Meeting[] = [];
    for (const meeting of met.slice(start.met.length)) {
      if (idle.some((other) => takesBack(meeting.reason, other))) continue;
      const past = rebaseEdits(back, meeting.reason);
      if (past.isGivenUp) {
        // To do something again, it makes no difference what was written into a row that goes, and taken back before.
        if (way !== "redo" || !met.some(({ reason }) => takesBack(reason, meeting))) return undefined;
        idle.push(meeting);
        continue;
      }
      const { bundle, names } = past.reason;
      if (isGone(meeting)) {
        const places = placesMade(bundle, meeting.behind.bundle);
        if (places.length) waiting = waiting.moveBehind({ bundle: places, names }).waiting;
        const rest = bundle.filter((step) => !makesPlace(step));
        back = [...past.bundle, ...reversalOf(rest, names)];
      } else {
        back = past.bundle;
        const whole = { ...past.reason, bundle: [...bundle, ...givenTo(gone, meeting.reason)] };
        waiting = waiting.moveBehind(whole, meeting.isBelow, meeting.taker).waiting;
      }
    }
    if (way === "new") return waiting;
    const { state } = waiting;
    const given = this.#givenBy(reason).filter(writesCells);
    const covers = this.state.covers.behind(reason).updatedBy(state.covers);
    return new WaitingSteps({ ...state, steps: this.#with(given, state.steps, reason), covers });
  }
}

function takesBack({ mark }: Reason, { reason }: Meeting): boolean {
  return !!mark?.takesBack?.includes(reason.mark?.id ?? "");
}

/** What was withheld at first, by which it is known wherever other users have moved it since. */
function firstOf(withheld: Withheld): string {
  return withheld.former ? firstOf(withheld.former.withheld) : JSON.stringify(withheld);
}

/**
 * An edit that also takes back steps is more than undo or redo, after which all would be as it was before. Whoever takes it back brings
 * no new steps back.
 */
function asNew({ mark, ...reason }: Reason, way: Way): Reason {
  if (!mark) return reason;
  const { takesBack: _, ...marked } = mark;
  return { ...reason, mark: way === "new" ? { ...marked, id: "" } : marked };
}

/** An edit that also does what was withheld. */
function thenGiving(reason: Reason, given: Steps): Reason {
  const { bundle, names, mark } = reason;
  const marked = mark && { mark: markBehind(mark, { bundle: given, names: bundle.reduce(namesAfter, names) }) };
  // An edit that moves cells says where other users' elements are then. Whoever brings back cells of these has to add his own.
  const isFollowing = bundle.some(movesCells);
  const told = given.map((step) => (isFollowing && onlyFollows(step) ? asGivingBack(step) : step));
  return {
    ...reason,
    bundle: told.reduce<readonly EditInstruction[]>(
      (all, step) => (step.t === SheetOp.DeleteCells ? thenDeleting(all, step) : thenTaking(all, step, names)),
      bundle,
    ),
    ...marked,
  };
}

/** Whether other instructions find their places elsewhere behind this one. */
function changesPlaces(step: EditInstruction): boolean {
  return concernsOthers(step) && (!isWriting(step) || !!renamingOf(step) || isSorting(step));
}

/** Whether two instructions do the same to an item of the same list. */
function isAlike(one: ElementInstruction, other: ElementInstruction): boolean {
  return one.t === other.t && isOfSameList(one, other);
}

function isOfSameList(one: ElementInstruction, other: ElementInstruction): boolean {
  const listOf = (step: ElementInstruction) =>
    placeOf(step).map((part, at) => (at > 1 && isIndexStep(part) ? "" : part));
  return isEqual(listOf(one), listOf(other));
}

/** What tells where others find their places behind such an instruction. */
function placesIn(step: EditInstruction): unknown {
  return [
    step.t,
    step.path,
    "md" in step && step.md,
    "newPath" in step && step.newPath,
    "newId" in step && step.newId,
    "movedRows" in step && step.movedRows,
  ];
}

/** Without what it may know of workbooks, which would be kept with it. */
function plain({ bundle, names, mark }: Reason): Reason {
  return { bundle, names, ...(mark && { mark }) };
}

/** What an edit has withheld because of others, and is due now that these are taken back. */
function givenTo(takenBack: readonly string[], { mark }: Reason, behind: Steps = []): KeptInstruction[] {
  const due = mark?.withheld?.filter(({ by }) => takenBack.includes(by)) ?? [];
  return due.flatMap(({ back, steps }) => steps.map((step) => asDue(keptFromJson(step), back, behind)));
}
