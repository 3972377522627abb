import {
  type AppliedCommand,
  applySelectionInstruction,
  type ChangeOptions,
  type Command,
  type CommandEvents,
  editorSelection,
  type HistoryCommand,
  type InstructionPatch,
  isTreeInstruction,
  type StepReplacement,
  type TreeInstruction,
  TreeOp,
  type UpdateSelection,
} from "@zorvy/document-editor/editing";
import { appStore, DeadlockReason } from "@zorvy/editor-shared";
import { type EditEvent, printEvent, readEvent } from "@zorvy/egwalker";
import { devTraceStyled, type EventEmitter, event, flowScheduler, measuredEntry, runInAction } from "@zorvy/signals";
import { type Flow, runToEnd, type Task, VError } from "@zorvy/utils";
import { CompletedSteps } from "./CompletedSteps.ts";
import { ReplicaCommandManager } from "./ReplicaCommandManager.ts";
import { isRepair, repairIdOf } from "./replica/repairs.ts";
import { findOpenTexts } from "./replica/TextEndRepair.ts";
import { toMemberUpdates } from "./toMemberUpdates.ts";
import { trackPositions } from "./trackPositions.ts";

type DocumentEvent = EditEvent<TreeInstruction>;

/** Additional events: each event that undoes or redoes something, and the permanent version. */
export interface EventCommandEvents extends CommandEvents {
  afterUndo: [event: DocumentEvent];
  afterRedo: [event: DocumentEvent];
  afterSelectionChange: [event: DocumentEvent];
  afterSetCriticalFrontier: [frontier: readonly string[]];
}

/** The number of events that become permanent at once, when no step can undo them. */
const RELEASE_STEP = 100;

/** Files contain smaller numbers. Readers keep numbers up to twice the largest one, to have free ones above it. */
const LEAST_NUMBER = 1e6;
const NUMBERS = 1e9;

/** The longest time that a slice of a merge may block other tasks. */
const SLICE_MS = 12;

/**
 * Maximum number of repairs without an edit. Web pages with different results could otherwise repair each other's
 * repairs forever.
 */
const MOST_REPAIRS = 5;

/**
 * Keeps a document as one of several replicas. Each undo step is an event that other replicas can merge with their own.
 * Undo keeps the changes of other users.
 */
export class EventCommandManager extends ReplicaCommandManager {
  declare readonly emitter: EventEmitter<EventCommandEvents>;
  override readonly isEGWalkerCommandManager: boolean = true;
  /** Receives reports about events. */
  reporter: { reportLog(message: string, data: Readonly<Record<string, unknown>>): void } | undefined;
  /** Fired when an event of this page is complete and can be sent. */
  readonly onEvent = event<DocumentEvent>();
  /** Fired when the changes since the last event were reverted, so that there is no event for them. */
  readonly onReverted = event();

  /** The step that is still being extended. The replica doesn't have it yet. */
  #open: { readonly step: HistoryCommand; readonly actionName: string } | undefined;
  #actionName = "";
  /** The events that the last undo or redo has created. */
  #replayed: DocumentEvent[] = [];
  /** Whether other users have the document, so that only the server decides which events are permanent. */
  #isShared = false;
  /** The number of events at which old ones are released next. */
  #releaseAt = RELEASE_STEP;
  /** The merge in progress. */
  #merging: Flow | undefined;
  readonly #closed = new CompletedSteps();
  /** The number of edits at the last repair, and the number of repairs since then. */
  #repaired = { edits: 0, times: 0 };

  override init(): void {
    super.init();
    this.emitter.subscribe("afterModelChange", ({ origin }) => {
      if (origin === "remote") editorSelection.refresh();
    });
  }

  /** Whether a received event follows one that hasn't arrived yet. */
  get hasPendingEvents(): boolean {
    return this.knownCore?.events.hasPendingEvents ?? false;
  }

  /** Merges events of other replicas, in any order and possibly repeated. */
  @measuredEntry("receiveFromOthers")
  receiveEvents(values: readonly unknown[]): void {
    void this.receiveEventsInSlices(values);
    this.finishMerging();
  }

  /**
   * Merges events in slices, so that the page stays responsive. An edit in the meantime first completes the merge.
   */
  @measuredEntry("receiveFromOthersDeferred")
  async receiveEventsInSlices(values: readonly unknown[]): Promise<void> {
    this.finishEvent();
    if (values.some(isInconsistencyReport)) {
      appStore.enterDeadlocked(DeadlockReason.INCONSISTENCY);
      return;
    }
    this.#merging = flowScheduler.createFlow(SLICE_MS, 0);
    await flowScheduler.add(this.#merging, this.#receiveDeferred(values));
  }

  *#receiveDeferred(values: readonly unknown[]): Task<void> {
    const { events, replica } = this.core;
    this.beforeOthers.fire();
    const followPlaces = trackPositions(replica);
    replica.loadNamesakes(values.flatMap((value) => readEvent<TreeInstruction>(value)?.ops ?? []));
    yield* events.receiveDeferred(values);
    this.#merging = undefined;
    runInAction(() => this.#follow("remote"));
    followPlaces();
    this.repairDocument();
  }

  /** Completes the merge in progress. */
  finishMerging(): void {
    if (this.#merging) flowScheduler.force(this.#merging);
  }

  override change<Result>(options: ChangeOptions, edit: () => Result): Result | undefined {
    this.finishMerging();
    this.#actionName = options.actionName;
    return super.change(options, edit);
  }

  /**
   * Makes a version permanent, with all events that it follows. Every later event must follow it, and permanent events
   * can't be undone.
   */
  @measuredEntry("setCriticalFrontier")
  setCriticalFrontier(frontier: readonly string[]): void {
    runToEnd(this.setCriticalFrontierDeferred(frontier));
  }

  /** Like `setCriticalFrontier`, in slices. The document must not be changed between them. */
  @measuredEntry("setCriticalFrontierDeferred")
  *setCriticalFrontierDeferred(frontier: readonly string[]): Task<void> {
    this.finishMerging();
    this.finishGrouping();
    const isGone = yield* this.core.events.setCriticalFrontierDeferred(frontier);
    const hasGone = (step: HistoryCommand) =>
      this.#closed.get(step)?.events.some((id) => isGone({ id, frontier: [] })) ?? false;
    this.history.forgetOldest(hasGone);
    this.#closed.keepOnly(this.history.entries);
    this.emitter.emit("afterSetCriticalFrontier", frontier);
  }

  /** Sets the maximum number of undo steps. Older events can become permanent. */
  setUndoStackSize(size: number): void {
    this.finishGrouping();
    this.history.setLimit(size);
    this.#closed.keepOnly(this.history.entries);
  }

  override finishGrouping(): void {
    super.finishGrouping();
    this.#closeEvent();
  }

  /**
   * Creates an event from the changes since the last one, so that it can be sent. The undo step may get further events.
   */
  finishEvent(): void {
    this.#isShared = true;
    this.finishMerging();
    const open = this.#open;
    this.#closeEvent();
    if (open && this.#closed.get(open.step)) this.#open = open;
  }

  /**
   * The amendment is an event that can't be undone itself. It only writes single members, so that undoing the amended
   * change also removes them, and redoing it restores them.
   */
  override amend({ bundle }: Command, patch: InstructionPatch): boolean {
    this.finishMerging();
    this.finishGrouping();
    const ops = bundle.filter(isTreeInstruction).flatMap(toMemberUpdates);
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

  /** Random, because another user may concurrently use the next free number. */
  override chooseNumber(): number {
    return LEAST_NUMBER + Math.floor(Math.random() * NUMBERS);
  }

  /** Cut content is pasted as a copy, because other users may have edited it since. */
  override keepLastStep(): (work: StepReplacement) => boolean {
    return () => false;
  }

  /**
   * Starts a new history with the current document, which includes the events `others`. Earlier changes can't be
   * undone.
   */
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

  protected override addStep(step: HistoryCommand, forceGroup?: boolean): void {
    super.addStep(step, forceGroup);
    if (this.history.lastEntry !== step) return;
    this.#closeEvent();
    for (const op of step.command.bundle) if (isTreeInstruction(op)) this.core.replica.noteStories(op);
    this.#open = { step, actionName: this.#actionName };
  }

  @measuredEntry("undo")
  override undo(count = 1): void {
    runToEnd(this.#replaySteps("undo", count));
  }

  @measuredEntry("undoDeferred")
  undoDeferred(count = 1): Task<void> {
    return this.#replaySteps("undo", count);
  }

  @measuredEntry("redo")
  override redo(count = 1): void {
    runToEnd(this.#replaySteps("redo", count));
  }

  @measuredEntry("redoDeferred")
  redoDeferred(count = 1): Task<void> {
    return this.#replaySteps("redo", count);
  }

  *#replaySteps(way: "undo" | "redo", count: number): Task<void> {
    this.finishMerging();
    const events: DocumentEvent[] = [];
    for (let left = count; left > 0; left--) {
      this.#replayed = [];
      super[way]();
      for (const made of this.#replayed) this.emitter.emit("afterSelectionChange", made);
      events.push(...this.#replayed);
      yield;
    }
    devTraceStyled("EGWalker.Router", `added ${way} of ${count} commands`, ...events.map(printEvent));
    this.reporter?.reportLog(`added ${way}`, { events, currentFrontier: this.knownCore?.events.currentFrontier });
  }

  protected override replay(step: HistoryCommand, origin: "undo" | "redo"): void {
    this.#closeEvent();
    const closed = this.#closed.get(step);
    if (!closed) return;
    const { events } = this.core;
    const undoing: string[] = [];
    for (const undoOf of closed.events.toReversed()) {
      const event = events.createEvent({ undoOf, actionName: origin });
      if (!events.add(event) || !this.#follow(origin, event)) return;
      undoing.push(event.id);
      this.#replayed.push(event);
      this.onEvent.fire(event);
    }
    closed.events = undoing;
    // Otherwise, comments that have lost their text would be removed in the middle of the step.
    editorSelection.typingState = {};
    applySelectionInstruction(closed[origin].get());
    this.repairDocument();
  }

  /**
   * Repairs the document after concurrent edits: gives all rows of a table the same columns, and each text a last
   * paragraph. Every page does the same, because it can't rely on others, and the repairs have the effect of one. They
   * aren't part of an undo step.
   */
  repairDocument(): void {
    if (appStore.isReadonly) return;
    const { events, replica } = this.core;
    const ops = replica.findRepairs();
    const edits = events.events.filter(({ id }) => !isRepair(id)).length;
    this.#repaired = { edits, times: edits === this.#repaired.edits ? this.#repaired.times + 1 : 1 };
    if (!ops.length || this.#repaired.times > MOST_REPAIRS) return;
    const { id, ...event } = events.createEvent({ ops, undoable: false, actionName: "putRight" });
    const repair = { ...event, id: repairIdOf(id) };
    const followPlaces = trackPositions(replica);
    // Updated from the replica, because the repair may also hide other nodes.
    const isDone = events.add(repair) && this.#follow("local") !== undefined;
    followPlaces();
    if (!isDone) return;
    this.onEvent.fire(repair);
    this.repairDocument();
  }

  /**
   * Adds missing last paragraphs to the texts of a stored document. Must be called after all events of other users were
   * received, because another page may have done the same.
   */
  addLastParagraphs(): void {
    this.finishEvent();
    const open = findOpenTexts(this.document);
    if (open.length) this.core.replica.noteOpenTexts(open);
    // Earlier events of other users may need repairs as well.
    if (this.knownCore) this.repairDocument();
  }

  /** Updates the model from the replica after a merge. */
  #follow(origin: "local" | "undo" | "redo" | "remote", replayed?: DocumentEvent): AppliedCommand | undefined {
    const update = () => this.core.replica.updateModel((instruction) => this.handle(instruction));
    const done = this.transact(origin, () => this.following(update));
    if (done && replayed) this.emitter.emit(origin === "undo" ? "afterUndo" : "afterRedo", replayed);
    if (!done) appStore.enterDeadlocked(DeadlockReason.INCONSISTENCY);
    else if (done.command.bundle.length) this.emitter.emit("afterModelChange", { origin, ...done });
    return done;
  }

  /** Creates an event from the latest changes of the undo step, which no event contains yet. */
  #closeEvent(): void {
    if (!this.#open) return;
    const { step, actionName } = this.#open;
    this.#open = undefined;
    const ops = step.command.bundle.filter(isTreeInstruction);
    if (!ops.length) return;
    const { events, replica } = this.core;
    const sent = this.#closed.get(step);
    const undo = sent?.undo ?? replica.places.keepSelection(selectionAfter(step.rollback));
    const event = events.createEvent({ actionName, ops });
    if (!events.add(event)) {
      if (!sent) undo.release();
      this.#revertRefused(step);
      return;
    }
    replica.commit();
    sent?.redo.release();
    const redo = replica.places.keepSelection(selectionAfter(step.command));
    this.#closed.set(step, { events: [...(sent?.events ?? []), event.id], undo, redo });
    // The event has the instructions now.
    for (const way of ["command", "rollback"] as const) step[way] = { bundle: [] };
    this.#releaseOldEvents();
    this.onEvent.fire(event);
  }

  /** Reverts a step that the replica refuses, and all later ones. They aren't sent to other users. */
  #revertRefused(step: HistoryCommand): void {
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
    this.onReverted.fire();
    this.emitter.emit("failure", "takeBack", new VError("The replica has refused a change"));
  }

  /** Makes events permanent that no step can undo any more. */
  #releaseOldEvents(): void {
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

function selectionAfter({ bundle }: Command): UpdateSelection {
  return bundle.at(-1) as UpdateSelection;
}

/** Whether an event reports an inconsistent replica. */
export function isInconsistencyReport(event: unknown): boolean {
  const ops = (event as Partial<DocumentEvent> | null)?.ops;
  return Array.isArray(ops) && ops.some((op) => op?.[0] === TreeOp.Panic);
}
