import {
  type AppliedCommand,
  applySelectionInstruction,
  beginParagraph,
  type ChangeOptions,
  type Command,
  type CommandEvents,
  currentSelection,
  editorSelection,
  followSelection,
  HistoryCommand,
  type InstructionPatch,
  isTreeInstruction,
  merging,
  type NodeRef,
  type Note,
  type PositionRange,
  rangesOf,
  type StepWork,
  type TreeInstruction,
  TreeOp,
  type UpdateSelection,
} from "@zorvy/document-editor/editing";
import { appStore, DeadlockReason } from "@zorvy/editor-shared";
import { type EditEvent, pageOf, printEvent, readEvent, removedLetters } from "@zorvy/egwalker";
import {
  compareStructural,
  devTraceStyled,
  type EventEmitter,
  event,
  flowScheduler,
  type HistoryPoint,
  measuredEntry,
  runInAction,
} from "@zorvy/signals";
import { type Flow, type Task, VError } from "@zorvy/utils";
import { areSettled } from "./areSettled.ts";
import { ClosedSteps, isIdle } from "./ClosedSteps.ts";
import { controlsOfWords } from "./controlsOfWords.ts";
import { EditNews } from "./EditNews.ts";
import { EditsAtCut } from "./EditsAtCut.ts";
import type { Fitting } from "./Fittings.ts";
import type { Place } from "./FormerPlace.ts";
import { FormerVersion } from "./FormerVersion.ts";
import { keepPlaces } from "./keepPlaces.ts";
import type { MisplacedWords } from "./MoveConflicts.ts";
import type { NewParagraph } from "./RejectedParagraphs.ts";
import type { LeftWords } from "./RemainingWords.ts";
import type { ReplaceConflict } from "./ReplaceConflict.ts";
import { ReplicaCommandManager } from "./ReplicaCommandManager.ts";
import { TableColumns } from "./replica/TableColumns.ts";
import { findOpenTexts } from "./replica/TextEnds.ts";
import { SeenChanges } from "./SeenChanges.ts";
import { toMembers } from "./toMembers.ts";

type DocumentEvent = EditEvent<TreeInstruction>;

/** What is told beside the changes of the document: of each event that undoes or redoes something, and of what is permanent. */
export interface EventCommandEvents extends CommandEvents {
  afterUndo: [event: DocumentEvent];
  afterRedo: [event: DocumentEvent];
  afterSelectionChange: [event: DocumentEvent];
  afterSetCriticalFrontier: [frontier: readonly string[]];
}

/** How many events that nobody can undo any more become permanent at a time. */
const RELEASE_STEP = 100;

/** More than anybody does before he hears of others. */
const LEFT_TO_WRITERS = 1_000;

/** How long a merge may hold the page before something else gets its turn. */
const SLICE_MS = 12;

/**
 * Keeps a document as one of several replicas. Each step of undo is an event, which other replicas can merge with their own, and
 * undoing it takes back nothing that others have done.
 */
export class EventCommandManager extends ReplicaCommandManager {
  declare readonly emitter: EventEmitter<EventCommandEvents>;
  override readonly isEGWalkerCommandManager: boolean = true;
  /** Whoever collects reports of what happens to the events. */
  reporter: { reportLog(message: string, data: Readonly<Record<string, unknown>>): void } | undefined;
  /** An event of this page is complete, and can go to others. */
  readonly onEvent = event<DocumentEvent>();
  /** What the document has been through since the last event has come to nothing, and there is no event of it. */
  readonly onNothing = event();
  readonly news = new EditNews();

  /** The step that still grows. The replica doesn't have it yet. */
  #open: { readonly step: HistoryCommand; readonly actionName: string } | undefined;
  #actionName = "";
  /** The step to which all changes belong at the moment. */
  #completed: HistoryCommand | undefined;
  /** What undo or redo has made of the user's steps up to now. */
  #replayed: DocumentEvent[] | undefined;
  /** What undo or redo changes at the moment. */
  #seen: SeenChanges | undefined;
  /** Where the user has heard last that undo or redo was in vain. */
  #toldAt: HistoryPoint | undefined;
  /** The steps that had to wait. They are made in the order in which the user has asked for them. */
  readonly #late = new WeakSet<HistoryCommand>();
  /** Others have the document too, so that only their server can say what is permanent. */
  #isShared = false;
  /** At how many events the next ones are let go. */
  #releaseAt = RELEASE_STEP;
  /** The merge that is under way. */
  #merging: Flow | undefined;
  readonly #closed = new ClosedSteps();
  /** What the running change is meant for, if that isn't the present. */
  #former: FormerVersion | undefined;

  override init(): void {
    super.init();
    this.emitter.subscribe("afterModelChange", ({ origin }) => {
      if (origin === "remote") editorSelection.refresh();
    });
    editorSelection.onSet(() => {
      if (this.isChanging) return;
      this.knownCore?.userEdits.replaceConflicts.leave();
      this.knownCore?.userEdits.formerPlace.leave();
      this.knownCore?.userEdits.interruptedSentences.leave();
    });
  }

  /** Whether something that was received follows an event that isn't here. */
  get hasPendingEvents(): boolean {
    return this.knownCore?.events.hasPendingEvents ?? false;
  }

  /** Merges events of other replicas, known or not, in any order. */
  @measuredEntry("receiveFromOthers")
  receiveEvents(values: readonly unknown[]): void {
    void this.receiveEventsInSlices(values);
    this.finishMerging();
  }

  /**
   * Merges events in slices, so that the page goes on answering its user. An edit that comes meanwhile has all the rest merged at
   * once before it.
   */
  @measuredEntry("receiveFromOthersDeferred")
  async receiveEventsInSlices(values: readonly unknown[]): Promise<void> {
    this.finishEvent();
    if (values.some(isPanic)) {
      appStore.enterDeadlocked(DeadlockReason.INCONSISTENCY);
      return;
    }
    this.#merging = flowScheduler.createFlow(SLICE_MS, 0);
    await flowScheduler.add(this.#merging, this.#receiveDeferred(values));
  }

  *#receiveDeferred(values: readonly unknown[]): Task<void> {
    const { events, replica, userEdits } = this.core;
    merging.begins.fire();
    const selection = currentSelection();
    const followPlaces = keepPlaces(replica);
    const followParagraph = userEdits.formerPlace.watch();
    userEdits.notePlaces();
    const ids = values.map((value) => String((value as Partial<DocumentEvent> | null)?.id));
    // Some may come twice.
    const news = ids.filter((id) => !events.has(id));
    replica.knowNamesakes(values.flatMap((value) => readEvent<TreeInstruction>(value)?.ops ?? []));
    yield* events.receiveDeferred(values);
    this.#merging = undefined;
    const isMoved = !compareStructural(currentSelection(), selection);
    runInAction(() => this.#follow("remote"));
    followPlaces(isMoved);
    followParagraph();
    this.finishReceiving();
    this.tellNews(news);
  }

  /** To be called when others' edits are there, and the page can answer them with its own. */
  finishReceiving(): void {
    this.#mendWords();
    this.putRight();
    for (const mixed of this.core.userEdits.fieldUpdates.findMixed()) this.news.mixedFields.fire(mixed);
  }

  /** Takes up events that the user has made in a page that was closed. */
  restoreEvents(values: readonly unknown[]): void {
    for (const value of values) this.noteWords(value as DocumentEvent);
    this.receiveEvents(values);
  }

  /** Has to be told of each event of the user, who may lose what he has written there. */
  protected noteWords(event: DocumentEvent): void {
    const { userEdits } = this.core;
    userEdits.note(event);
    if (userEdits.replaceConflicts.hasMet) this.news.replacedTogether.fire();
  }

  /** The server has stored these events. */
  confirm(ids: readonly string[]): void {
    this.core.userEdits.confirm(ids);
  }

  /**
   * Returns what others have put beside the words by which the user has replaced the same ones, since the last call. Where all have written the
   * same, it stands there once from now on. Otherwise a space parts what would run together.
   */
  takeReplacements(): ReplaceConflict[] {
    this.finishEvent();
    const found = this.core.userEdits.replaceConflicts.take();
    if (!appStore.isReadonly && this.#sortOut(found)) this.putRight();
    return found.filter(({ range }) => range);
  }

  /** Leaves each of such words there once, and apart from others. Returns whether there was anything to do. */
  #sortOut(found: readonly ReplaceConflict[]): boolean {
    // From the last to the first, as each of them moves what is behind it.
    const changes = found.toReversed().flatMap(({ uniting, spacing }) => [uniting, ...spacing.reverse()]);
    // Who is still writing in front of a space goes on there.
    return changes.filter((ops) => ops.length && this.#fit({ ops }, LEFT_TO_WRITERS)).length > 0;
  }

  /** Selects words, and brings them into sight. */
  showWords(words: { readonly range: PositionRange | undefined }): void {
    this.finishEvent();
    const { range } = words;
    const [op, userId] = currentSelection();
    if (range) applySelectionInstruction([op, userId, [range]]);
  }

  /** Returns the user's words that others have left alone since the last call, for each paragraph or cut. */
  takeRemainingWords(): LeftWords[] {
    this.finishEvent();
    return this.core.userEdits.surroundingDeletions.take();
  }

  /** Returns what has become of the words that the user has moved, where others have done something else with them since the last call. */
  takeMisplacedWords(): MisplacedWords[] {
    this.finishEvent();
    return this.core.userEdits.moveConflicts.take();
  }

  /** To be called when others' events have been merged. */
  protected tellNews(received: readonly string[]): void {
    this.news.tell(this.core.userEdits, received, this.document);
  }

  /** Afterwards all that others have done is in the document. */
  finishMerging(): void {
    if (this.#merging) flowScheduler.force(this.#merging);
  }

  override change<Result>(options: ChangeOptions, edit: () => Result): Result | undefined {
    this.finishMerging();
    const { formerPlace } = this.knownCore?.userEdits ?? {};
    if (formerPlace && !appStore.isReadonly) {
      const { nature, beginsParagraph, replacesSelection } = options;
      const place = formerPlace.placeFor(nature === "deleting");
      // What he wants to delete is gone.
      if (place?.isGone && nature === "deleting" && !place.isWriting) return undefined;
      formerPlace.leave();
      // He sees his last letter, and the next paragraph begins behind that.
      const isBehind = beginsParagraph && place?.isCutAround;
      const isMeantForIt = (isWriting(options) && !isBehind) || replacesSelection;
      if (place?.isOpenBeside && beginsParagraph) return this.#changeBeside(place, options, () => undefined);
      if (place?.isOpenBeside && isMeantForIt && !place.isWriting) return this.#changeBeside(place, options, edit);
      if (place && isMeantForIt) return this.#changeBefore(place, () => this.change(options, edit));
    }
    this.#actionName = options.actionName;
    const result = super.change(options, edit);
    this.knownCore?.userEdits.formerPlace.note(isWriting(options));
    return result;
  }

  /** Runs a change in a paragraph of its own, as others have taken away the one where the user was. */
  #changeBeside<Result>({ paragraphs }: Place, options: ChangeOptions, edit: () => Result): Result | undefined {
    const result = this.change(options, () => {
      this.core.userEdits.surroundingDeletions.add(beginParagraph()!._id, paragraphs);
      return edit();
    });
    this.news.leftAlone.fire();
    return result;
  }

  /** Runs a change where the user was before others changed that. */
  #changeBefore<Result>(place: Place, change: () => Result): Result {
    this.partStep();
    this.#enterFormer(place.frontier);
    followSelection(place.selection);
    // What went with its paragraph isn't there for him to replace.
    if (place.isGone && !editorSelection.caret) editorSelection.setCaret(editorSelection.first.from);
    const result = change();
    this.partStep();
    this.#leaveFormer();
    this.#mendWords();
    this.putRight();
    return result;
  }

  /**
   * Brings back the beginnings of sentences that others have deleted while the user went on with these, and lets what he has written into a paragraph
   * that they have rejected begin another one.
   */
  #mendWords(): void {
    if (appStore.isReadonly || !this.knownCore) return;
    const { rejectedParagraphs, surroundingDeletions, interruptedSentences } = this.core.userEdits;
    for (const { findAll, removal, isCorrecting, ...word } of interruptedSentences.take()) {
      const event = this.#mend(word);
      if (!event) return;
      interruptedSentences.note(event, true);
      // He hears of what stands beside his word then.
      if (isCorrecting) continue;
      surroundingDeletions.noteMended(removal, findAll);
      this.news.leftAlone.fire();
    }
    for (const paragraph of rejectedParagraphs.take()) this.#mend(paragraph);
  }

  /** Does something for the user in an older version, in which he has written the rest. It goes with that when he undoes it. */
  #mend({ ops, frontier, rest }: NewParagraph): DocumentEvent | undefined {
    const { events } = this.core;
    const event = events.createEvent({ ops, frontier, actionName: "mendWord" });
    const done = this.#withSelection(() => {
      events.merge([event]);
      return this.#follow("local") !== undefined;
    });
    if (!done) return undefined;
    this.noteWords(event);
    const step = this.#closed.findStepOf(rest);
    if (step) this.#closed.get(step)!.events.push(event.id);
    this.onEvent.fire(event);
    return event;
  }

  #enterFormer(frontier: readonly string[]): void {
    this.#former = new FormerVersion(this.core, frontier, () => this.#follow("local"));
  }

  #leaveFormer(): void {
    const former = this.#former;
    this.#former = undefined;
    if (!former) return;
    const others = former.leave();
    if (!former.isChanged) this.onNothing.fire();
    this.tellNews(others);
  }

  /** Makes a version permanent, with all that it follows. No later event may know less than that, and none of it can be undone. */
  @measuredEntry("setCriticalFrontier")
  setCriticalFrontier(frontier: readonly string[]): void {
    this.finishMerging();
    this.finishGrouping();
    this.core.userEdits.formerPlace.leave();
    const isGone = this.core.events.setCriticalFrontier(frontier);
    const hasGone = (step: HistoryCommand) =>
      this.#closed.get(step)?.events.some((id) => isGone({ id, frontier: [] })) ?? false;
    this.history.forgetOldest(hasGone);
    this.#closed.keepOnly(this.history.entries);
    this.emitter.emit("afterSetCriticalFrontier", frontier);
  }

  /** How many steps the user can undo. Others may make permanent what is older. */
  setUndoStackSize(size: number): void {
    this.finishGrouping();
    this.history.setLimit(size);
    this.#closed.keepOnly(this.history.entries);
  }

  override finishGrouping(): void {
    super.finishGrouping();
    this.#close();
  }

  /** Makes an event of what was done up to now, to be sent to others. The step of undo may go on growing, with further events. */
  finishEvent(): void {
    this.#isShared = true;
    this.partStep();
  }

  /** Makes an event of what was done up to now. The step of undo may go on growing, with further events. */
  partStep(): void {
    this.finishMerging();
    const open = this.#open;
    this.#close();
    if (open && this.#closed.get(open.step)) this.#open = open;
  }

  /**
   * What is filled in is an event of its own, which nobody undoes. It writes single members, so that nothing is left of them when the
   * change is undone that they complete, and they are back when that is done again.
   */
  override amend({ bundle }: Command, patch: InstructionPatch): boolean {
    this.finishMerging();
    this.finishGrouping();
    const ops = bundle.filter(isTreeInstruction).flatMap(toMembers);
    if (!super.amend({ bundle: ops }, patch)) return false;
    if (!ops.length) return true;
    const { events, replica } = this.core;
    const event = events.createEvent({ ops, undoable: false, actionName: "amend" });
    if (events.add(event)) {
      replica.commit();
      this.onEvent.fire(event);
    } else appStore.enterDeadlocked(DeadlockReason.INCONSISTENCY);
    return true;
  }

  /** Begins anew with the document as it is, which also has those events of others. Nothing of what was done before can be undone. */
  protected forgetEvents(others: readonly string[]): void {
    this.history.resetState();
    this.forgetCore(others);
    this.#open = undefined;
    this.#closed.clear();
  }

  protected override reset(): void {
    super.reset();
    this.#open = undefined;
    this.#closed.clear();
    this.#isShared = false;
    this.#releaseAt = RELEASE_STEP;
  }

  /**
   * Runs changes that complete what the user has done in an event, such as one that undoes another. They are undone with it, whatever he has done
   * since, and never if he can't undo it any more.
   */
  complete(event: string, work: () => void): void {
    if (appStore.isReadonly) return;
    this.finishEvent();
    const open = this.#open;
    this.#completed = this.#closed.findStepOf(event) ?? new HistoryCommand({ bundle: [] }, { bundle: [] });
    try {
      work();
    } finally {
      this.#completed = undefined;
      this.#close();
      this.#open = open;
    }
  }

  /** The change goes back to where its step would be now. */
  keepTurn(): (change: () => unknown) => void {
    this.finishGrouping();
    const known = new Set(this.history.entriesTo("undo"));
    return (change) => {
      this.finishGrouping();
      const [latest] = this.history.entriesTo("undo");
      change();
      const [made, ...others] = this.history.entriesTo("undo");
      if (made === latest) return;
      this.#late.add(made!);
      // What the user has asked for before may itself have come since.
      const earlier = others.findIndex((step) => known.has(step) || this.#late.has(step));
      const distance = earlier < 0 ? others.length : earlier;
      if (distance) this.finishGrouping();
      for (let moved = 0; moved < distance; moved++) this.history.bringForward("undo", distance);
    };
  }

  /** So what was deleted there is itself again, with all that others do to it meanwhile. */
  override keepLastStep(paragraphs: readonly NodeRef[]): (work: StepWork) => boolean {
    this.finishGrouping();
    const step = this.history.lastEntry;
    return (work) => step !== undefined && this.#takeBackFor(work, step, paragraphs);
  }

  #takeBackFor(work: StepWork, step: HistoryCommand, paragraphs: readonly NodeRef[]): boolean {
    this.finishMerging();
    this.finishGrouping();
    const steps = this.history.entriesTo("undo");
    const closed = steps.includes(step) ? this.#closed.get(step) : undefined;
    if (!closed) return false;
    if (steps.some((later) => this.#closed.get(later)?.takesBack === step)) {
      const ranges = rangesOf(closed.undo.get()[2]);
      return new EditsAtCut(this.core, closed.events).areContinued(ranges[0]) && work(ranges, true);
    }
    const { events: known, replica } = this.core;
    const undo = replica.places.keepSelection(currentSelection());
    const deleted = closed.events.flatMap((id) => removedLetters(controlsOfWords(known, id)));
    // What is only to be deleted is still there, and others go on writing in it.
    const isStruck = replica.presentLetters(deleted).length > 0;
    const undoAll = (ids: readonly string[]) => this.#withSelection(() => this.#undoEvents([...ids].reverse(), "undo"));
    const events = undoAll(closed.events);
    if (!events) return false;
    // What others have joined with them, or around them, is as it is without them.
    const pasting = this.#fit({ ops: paragraphs.map((pasted) => [TreeOp.Empty, { pasted }]), undoable: true });
    if (pasting) events.push(pasting);
    const made = new HistoryCommand({ bundle: [] }, { bundle: [] });
    this.#closed.set(made, {
      events,
      undo,
      redo: replica.places.keepSelection(currentSelection()),
      takesBack: step,
      isIdle: closed.isIdle,
    });
    this.#completed = made;
    const words = new EditsAtCut(this.core, closed.events);
    const selected = rangesOf(closed.undo.get()[2]);
    const ranges = selected.map((range) => words.widen(range));
    const hasMore = ranges.some((range) => !selected.includes(range));
    // What others have written in place of the words isn't what he means, unless these were pasted then.
    const isBack = paragraphs.length > 0 || !deleted.length || replica.presentLetters(deleted).length > 0 || hasMore;
    const canMove = isBack && (isStruck || !words.areReplaced(ranges[0]));
    try {
      if (canMove && work(ranges, false)) this.history.add(made);
      else undoAll(events);
    } finally {
      this.#completed = undefined;
      this.finishGrouping();
    }
    this.putRight();
    return this.history.lastEntry === made;
  }

  protected override addStep(step: HistoryCommand, forceGroup?: boolean): void {
    if (this.#completed) {
      this.#completed.absorb(step);
      this.#open = { step: this.#completed, actionName: this.#actionName };
      return;
    }
    super.addStep(step, forceGroup);
    if (this.history.lastEntry !== step) return;
    this.#close();
    for (const op of step.command.bundle) if (isTreeInstruction(op)) this.core.replica.noteStories(op);
    this.#open = { step, actionName: this.#actionName };
  }

  @measuredEntry("undo")
  override undo(count = 1): void {
    this.#replaySteps("undo", count);
  }

  @measuredEntry("redo")
  override redo(count = 1): void {
    this.#replaySteps("redo", count);
  }

  #replaySteps(way: "undo" | "redo", count: number): void {
    const events: DocumentEvent[] = [];
    this.#replayed = events;
    for (let left = count; left > 0; left--) this.#step(way);
    this.#replayed = undefined;
    for (const made of events) {
      this.emitter.emit(way === "undo" ? "afterUndo" : "afterRedo", made);
      this.emitter.emit("afterSelectionChange", made);
    }
    devTraceStyled("EGWalker.Router", `added ${way} of ${count} commands`, ...events.map(printEvent));
    this.reporter?.reportLog(`added ${way}`, { events, currentFrontier: this.knownCore?.events.currentFrontier });
  }

  /**
   * Where nothing comes of a step, as others have changed the same, the user doesn't mean the next one, which may be out of sight. He is told, and
   * gets that if he asks again.
   */
  #step(way: "undo" | "redo"): void {
    this.finishMerging();
    const isAskedAgain = this.currentPoint === this.#toldAt;
    let isInVain = false;
    this.#seen = new SeenChanges();
    while (!this.#seen.areAny && (way === "undo" ? this.canUndo : this.canRedo) && (isAskedAgain || !isInVain)) {
      const [step] = this.history.entriesTo(way);
      super[way]();
      isInVain ||= this.#hasOthers && this.#closed.get(step!)?.isIdle === false;
    }
    const isTold = isInVain && !this.#seen.areAny;
    this.#seen = undefined;
    this.#toldAt = isTold ? this.currentPoint : undefined;
    if (isTold) this.news.inVain.fire(way);
  }

  /** Whether others have edited the document, unless all that is permanent. */
  get #hasOthers(): boolean {
    const { events } = this.core;
    return events.events.some(({ id }) => pageOf(id) !== events.pageId);
  }

  protected override replay(step: HistoryCommand, origin: "undo" | "redo"): void {
    this.finishMerging();
    this.#close();
    const closed = this.#closed.get(step);
    if (!closed) return;
    const { events, fittings, replica, userEdits } = this.core;
    // What was put elsewhere can't go back in part.
    const isPassed =
      origin === "undo" ? closed.takesBack !== undefined && areSettled(events, closed.events) : closed.isPassed;
    closed.isPassed = isPassed && origin === "undo";
    if (isPassed) return;
    const others = fittings.findNeedless();
    const isMeeting = origin === "undo" && userEdits.replaceConflicts.undo(closed.events);
    const mayBeAlone = userEdits.surroundingDeletions.followUndo(closed.events);
    const former = userEdits.formerPlace.versionToUndo(closed.events);
    const select = () => {
      // Comments that have lost their text would go now, in the midst of the step.
      editorSelection.emptied = [];
      applySelectionInstruction(closed[origin].get());
      // He is back where he has written, and may go on there.
      userEdits.formerPlace.note(true);
    };
    if (former) this.#enterFormer(former);
    const undoing = this.#undoEvents([...closed.events].reverse(), origin);
    if (former) {
      select();
      this.#leaveFormer();
      this.#seen = new SeenChanges(!userEdits.formerPlace.isGone);
      for (const id of undoing ?? []) this.onEvent.fire(this.core.events.get(id)!);
    }
    const emptied = fittings.findNeedless().filter((id) => !others.includes(id));
    const needless = undoing && this.#undoEvents(emptied, origin);
    if (!undoing || !needless) return;
    if (!former) select();
    const isStuck = userEdits.replaceConflicts.bringBack(closed.events, undoing);
    const outdated = userEdits.fieldUpdates.findOutdated(closed.events);
    closed.events = [...undoing, ...needless, ...this.#keepParagraphs(replica.paragraphs.findBeside(emptied))];
    if (isMeeting || isStuck) {
      this.#sortOut(userEdits.replaceConflicts.find());
      this.news.replacedTogether.fire();
    }
    if (mayBeAlone()) this.news.leftAlone.fire();
    this.putRight();
    if (outdated.length) this.news.mixedFields.fire({ event: undoing[0]!, fields: outdated });
  }

  /** Returns the events that do so, unless the model can't follow. Others get those of a former version once that is left. */
  #undoEvents(ids: readonly string[], origin: "undo" | "redo"): string[] | undefined {
    const { events, userEdits } = this.core;
    const undoing: string[] = [];
    for (const undoOf of ids) {
      const frontier = this.#former?.frontier ?? events.currentFrontier;
      const event = events.createEvent({ undoOf, actionName: origin, frontier });
      if (!events.add(event) || !this.#follow(origin)) return undefined;
      undoing.push(event.id);
      this.#replayed?.push(event);
      userEdits.comments.note(event);
      userEdits.fieldUpdates.note(event);
      if (this.#former) this.#former.frontier = [event.id];
      else this.onEvent.fire(event);
    }
    return undoing;
  }

  /**
   * Makes the rows of tables fit each other where some have changed the columns, and others, who didn't know of that, the rows. Then takes
   * away the texts, links and comments of which no letter is left, and brings them back once there is. What somebody undoes stays for
   * what others have written in it. Every page does the same, as nobody knows who is still there, and that has its effect once. It belongs to
   * no step of undo.
   */
  putRight(): void {
    const fields = appStore.isReadonly ? undefined : this.core.fittings.findNext();
    if (fields && this.#fit(fields)) this.putRight();
    else if (this.knownCore?.userEdits.comments.takeKept(this.document)) this.news.keptComment.fire();
  }

  /** Makes an event that belongs to no step of undo, unless that is said. Returns its id if it could be done. */
  #fit(fields: Fitting & { readonly undoable?: boolean }, left?: number): string | undefined {
    const { events } = this.core;
    const { id, ...event } = events.createEvent({ undoable: false, ...fields, actionName: "putRight" }, left);
    const fitting = { ...event, id: TableColumns.nameEvent(id) };
    // Other nodes may show no longer because of it, so the model follows the replica.
    const done = this.#withSelection(() => events.add(fitting) && this.#follow("local") !== undefined);
    if (!done) return undefined;
    this.onEvent.fire(fitting);
    return fitting.id;
  }

  /** Lets the selection, and the places that the page keeps, follow what `work` brings into the model. It returns nothing where it fails. */
  #withSelection<Result>(work: () => Result): Result {
    const followPlaces = keepPlaces(this.core.replica);
    const done = work();
    followPlaces(!done);
    return done;
  }

  /**
   * Ends all texts of a stored document with a paragraph. To be called once the page has every edit of the others, as somebody else may
   * have done so.
   */
  endTexts(): void {
    this.finishEvent();
    const open = findOpenTexts(this.document);
    if (open.length) this.core.replica.noteOpenTexts(open);
    // What came of the others before the page could edit may not fit either.
    if (this.knownCore) this.finishReceiving();
  }

  /** Brings the model to where a merge has brought the replica. */
  #follow(origin: "local" | "undo" | "redo" | "remote"): AppliedCommand | undefined {
    const update = () =>
      this.core.replica.updateModel((instruction) => {
        this.#seen?.note(instruction);
        this.handle(instruction);
      });
    const done = this.transact(origin, () => this.following(update));
    if (!done) appStore.enterDeadlocked(DeadlockReason.INCONSISTENCY);
    else if (done.command.bundle.length) this.emitter.emit("afterModelChange", { origin, ...done });
    return done;
  }

  /** Makes an event of what the last step has that is in none yet. */
  #close(): void {
    if (!this.#open) return;
    const { step, actionName } = this.#open;
    this.#open = undefined;
    const ops = step.command.bundle.filter(isTreeInstruction);
    if (!ops.length) return;
    const { events, replica } = this.core;
    const sent = this.#closed.get(step);
    const undo = sent?.undo ?? replica.places.keepSelection(selectionAfter(step.rollback));
    const frontier = this.#former?.frontier ?? events.currentFrontier;
    // The letters of who is in the midst of a word come first, whoever writes behind them.
    const isBehind = replica.isWrittenBehindOthers(ops, events.pageId);
    const event = events.createEvent({ actionName, ops, frontier }, isBehind ? LEFT_TO_WRITERS : 0);
    if (!events.add(event)) {
      if (!sent) undo.release();
      this.#takeBack(step);
      return;
    }
    replica.commit();
    this.noteWords(event);
    this.core.userEdits.interruptedSentences.note(event);
    sent?.redo.release();
    const redo = replica.places.keepSelection(selectionAfter(step.command));
    const made = sent?.events ?? [];
    made.push(event.id);
    this.#closed.set(step, { ...sent, events: made, undo, redo, isIdle: (sent?.isIdle ?? true) && isIdle(step) });
    // The event has the instructions now.
    for (const way of ["command", "rollback"] as const) step[way] = { bundle: [] };
    if (this.#former) this.#former.frontier = [event.id];
    this.#leaveFormer();
    this.#releaseOld();
    this.onEvent.fire(event);
    made.push(...this.#keepParagraphs(replica.paragraphs.findWritten(ops, pageOf(event.id))));
  }

  /** Lets new paragraphs of others stay until the step is undone. Returns the events that do so. */
  #keepParagraphs(partings: readonly (readonly Note[])[]): string[] {
    const { events } = this.core;
    return partings.flatMap((ops) => {
      const event = events.createEvent({ ops, actionName: "putRight" });
      const fitting = { ...event, id: TableColumns.nameEvent(event.id) };
      if (!events.add(fitting)) return [];
      this.onEvent.fire(fitting);
      return fitting.id;
    });
  }

  /** Takes back a step that the replica refuses, and what was done since. Nobody else may get it. */
  #takeBack(step: HistoryCommand): void {
    let last: HistoryCommand | undefined;
    while (last !== step && this.history.canUndo) {
      this.history.undo((entry) => {
        last = entry;
        const done = this.transact("takeBack", () => {
          for (const instruction of entry.rollback.bundle) if (isTreeInstruction(instruction)) this.handle(instruction);
        });
        if (!done) appStore.enterDeadlocked(DeadlockReason.INCONSISTENCY);
        else this.emitter.emit("afterModelChange", { origin: "undo", ...done });
      });
    }
    this.history.dropUndone();
    this.onNothing.fire();
    this.emitter.emit("failure", "takeBack", new VError("The replica has refused a change"));
  }

  /** Makes permanent what nobody can undo any more. */
  #releaseOld(): void {
    if (this.#isShared) return;
    const { events } = this.core;
    const stored = events.events;
    if (stored.length < this.#releaseAt) return;
    this.#closed.keepOnly(this.history.entries);
    const needed = this.#closed.events;
    const oldest = stored.find(({ id }) => needed.has(id));
    if (oldest) events.setCriticalFrontier(oldest.frontier);
    this.#releaseAt = events.events.length + RELEASE_STEP;
  }
}

function isWriting({ nature, beginsParagraph = false }: ChangeOptions): boolean {
  return nature === "typing" || nature === "deleting" || beginsParagraph;
}

function selectionAfter({ bundle }: Command): UpdateSelection {
  return bundle.at(-1) as UpdateSelection;
}

/** Whether an event says that a replica has gone astray. */
export function isPanic(event: unknown): boolean {
  const ops = (event as Partial<DocumentEvent> | null)?.ops;
  return Array.isArray(ops) && ops.some((op) => op?.[0] === TreeOp.Panic);
}
