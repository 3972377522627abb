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
import { ClosedSteps } from "./ClosedSteps.ts";
import { keepPlaces } from "./keepPlaces.ts";
import { ReplicaCommandManager } from "./ReplicaCommandManager.ts";
import { isRepair, nameRepair } from "./replica/repairs.ts";
import { findOpenTexts } from "./replica/TextEnds.ts";
import { toMembers } from "./toMembers.ts";

type DocumentEvent = EditEvent<TreeInstruction>;

/**
 * What is told beside the changes of the document: of each event that undoes or redoes something, and of what is
 * permanent.
 */
export interface EventCommandEvents extends CommandEvents {
  afterUndo: [event: DocumentEvent];
  afterRedo: [event: DocumentEvent];
  afterSelectionChange: [event: DocumentEvent];
  afterSetCriticalFrontier: [frontier: readonly string[]];
}

/** How many events that nobody can undo any more become permanent at a time. */
const RELEASE_STEP = 100;

/**
 * Files have smaller numbers of their own. Readers know those up to twice the largest one, so that there is room to
 * count on.
 */
const LEAST_NUMBER = 1e6;
const NUMBERS = 1e9;

/** How long a merge may hold the page before something else gets its turn. */
const SLICE_MS = 12;

/**
 * How often something is put right while nobody edits. Pages that come to different results could go on for ever, each
 * answering the other.
 */
const MOST_REPAIRS = 5;

/**
 * Keeps a document as one of several replicas. Each step of undo is an event, which other replicas can merge with their
 * own, and undoing it takes back nothing that others have done.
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

  /** The step that still grows. The replica doesn't have it yet. */
  #open: { readonly step: HistoryCommand; readonly actionName: string } | undefined;
  #actionName = "";
  /** What undo or redo has made of the user's last step. */
  #replayed: DocumentEvent[] = [];
  /** Others have the document too, so that only their server can say what is permanent. */
  #isShared = false;
  /** At how many events the next ones are let go. */
  #releaseAt = RELEASE_STEP;
  /** The merge that is under way. */
  #merging: Flow | undefined;
  readonly #closed = new ClosedSteps();
  /** After how many edits something was put right, and how often. */
  #repaired = { edits: 0, times: 0 };

  override init(): void {
    super.init();
    this.emitter.subscribe("afterModelChange", ({ origin }) => {
      if (origin === "remote") editorSelection.refresh();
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
   * Merges events in slices, so that the page goes on answering its user. An edit that comes meanwhile has all the rest
   * merged at once before it.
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
    const { events, replica } = this.core;
    this.beforeOthers.fire();
    const followPlaces = keepPlaces(replica);
    replica.knowNamesakes(values.flatMap((value) => readEvent<TreeInstruction>(value)?.ops ?? []));
    yield* events.receiveDeferred(values);
    this.#merging = undefined;
    runInAction(() => this.#follow("remote"));
    followPlaces();
    this.putRight();
  }

  /** Afterwards all that others have done is in the document. */
  finishMerging(): void {
    if (this.#merging) flowScheduler.force(this.#merging);
  }

  override change<Result>(options: ChangeOptions, edit: () => Result): Result | undefined {
    this.finishMerging();
    this.#actionName = options.actionName;
    return super.change(options, edit);
  }

  /**
   * Makes a version permanent, with all that it follows. No later event may know less than that, and none of it can be
   * undone.
   */
  @measuredEntry("setCriticalFrontier")
  setCriticalFrontier(frontier: readonly string[]): void {
    runToEnd(this.setCriticalFrontierDeferred(frontier));
  }

  /** Does that in slices. Nothing else may change the document between them, as with the other tasks. */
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

  /**
   * Makes an event of what was done up to now, to be sent to others. The step of undo may go on growing, with further
   * events.
   */
  finishEvent(): void {
    this.#isShared = true;
    this.finishMerging();
    const open = this.#open;
    this.#close();
    if (open && this.#closed.get(open.step)) this.#open = open;
  }

  /**
   * What is filled in is an event of its own, which nobody undoes. It writes single members, so that nothing is left of
   * them when the change is undone that they complete, and they are back when that is done again.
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

  /** Others may be giving the next free one to something else at this moment. */
  override chooseNumber(): number {
    return LEAST_NUMBER + Math.floor(Math.random() * NUMBERS);
  }

  /** What was cut out is pasted as a copy: others may have gone on with it since. */
  override keepLastStep(): (work: StepReplacement) => boolean {
    return () => false;
  }

  /**
   * Begins anew with the document as it is, which also has those events of others. Nothing of what was done before can
   * be undone.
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
    this.#close();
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
    this.#close();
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
    // Comments that have lost their text would go now, in the midst of the step.
    editorSelection.typingState = {};
    applySelectionInstruction(closed[origin].get());
    this.putRight();
  }

  /**
   * Makes the rows of tables as long as each other where some have changed the columns, and others, who didn't know of
   * that, the rows, and lets texts end with a paragraph. Every page does the same, as nobody knows who is still there,
   * and that has its effect once. It belongs to no step of undo.
   */
  putRight(): void {
    if (appStore.isReadonly) return;
    const { events, replica } = this.core;
    const ops = replica.findMisfits();
    const edits = events.events.filter(({ id }) => !isRepair(id)).length;
    this.#repaired = { edits, times: edits === this.#repaired.edits ? this.#repaired.times + 1 : 1 };
    if (!ops.length || this.#repaired.times > MOST_REPAIRS) return;
    const { id, ...event } = events.createEvent({ ops, undoable: false, actionName: "putRight" });
    const repair = { ...event, id: nameRepair(id) };
    const followPlaces = keepPlaces(replica);
    // Other nodes may show no longer because of it, so the model follows the replica.
    const isDone = events.add(repair) && this.#follow("local") !== undefined;
    followPlaces();
    if (!isDone) return;
    this.onEvent.fire(repair);
    this.putRight();
  }

  /**
   * Ends all texts of a stored document with a paragraph. To be called once the page has every edit of the others, as
   * somebody else may have done so.
   */
  endTexts(): void {
    this.finishEvent();
    const open = findOpenTexts(this.document);
    if (open.length) this.core.replica.noteOpenTexts(open);
    // What came of the others before the page could edit may not fit either.
    if (this.knownCore) this.putRight();
  }

  /** Brings the model to where a merge has brought the replica. */
  #follow(origin: "local" | "undo" | "redo" | "remote", replayed?: DocumentEvent): AppliedCommand | undefined {
    const update = () => this.core.replica.updateModel((instruction) => this.handle(instruction));
    const done = this.transact(origin, () => this.following(update));
    if (done && replayed) this.emitter.emit(origin === "undo" ? "afterUndo" : "afterRedo", replayed);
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
    const event = events.createEvent({ actionName, ops });
    if (!events.add(event)) {
      if (!sent) undo.release();
      this.#takeBack(step);
      return;
    }
    replica.commit();
    sent?.redo.release();
    const redo = replica.places.keepSelection(selectionAfter(step.command));
    this.#closed.set(step, { events: [...(sent?.events ?? []), event.id], undo, redo });
    // The event has the instructions now.
    for (const way of ["command", "rollback"] as const) step[way] = { bundle: [] };
    this.#releaseOld();
    this.onEvent.fire(event);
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

function selectionAfter({ bundle }: Command): UpdateSelection {
  return bundle.at(-1) as UpdateSelection;
}

/** Whether an event says that a replica has gone astray. */
export function isPanic(event: unknown): boolean {
  const ops = (event as Partial<DocumentEvent> | null)?.ops;
  return Array.isArray(ops) && ops.some((op) => op?.[0] === TreeOp.Panic);
}
