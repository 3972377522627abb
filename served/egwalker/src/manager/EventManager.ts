import { devTraceStyled, measuredEntry } from "@zorvy/signals";
import { runToEnd, type Task } from "@zorvy/utils";
import type { EditEvent, Op } from "../events/EditEvent.ts";
import { EventIds, isIdTooLow } from "../events/eventIds.ts";
import { readEvent } from "../events/readEvent.ts";
import { ApplyError } from "../executor/ApplyError.ts";
import { CommandExecutor, type Replica } from "../executor/CommandExecutor.ts";
import { EventWalker } from "../graph/EventWalker.ts";

export interface EventManagerOptions<EventOp extends Op, Change extends Op> {
  readonly replica: Replica<EventOp, Change>;
  /**
   * Called when an event, or a step of applying it, has failed. The document stays as if the event had no effect.
   */
  readonly onError: (error: ApplyError) => void;
  readonly ids?: EventIds;
}

/** Whether an event was removed, or follows a removed one. */
type BehindTest = (event: Pick<EditEvent, "id" | "frontier">) => boolean;

const TRACE_TAG = "EGWalker.EventManager";

/**
 * Creates the events of this web page, and merges them with those of others. All replicas with the same events are
 * equal.
 */
export class EventManager<EventOp extends Op = Op, Change extends Op = Op> {
  /** Events that were created in advance and get their remaining fields later, by id. */
  readonly defferedEvents = new Map<string, EditEvent<EventOp>>();
  readonly #walker = new EventWalker<EditEvent<EventOp>>();
  readonly #executor: CommandExecutor<EventOp, Change>;
  readonly #onError: (error: ApplyError) => void;
  readonly #ids: EventIds;

  constructor({ replica, onError, ids = new EventIds() }: EventManagerOptions<EventOp, Change>) {
    this.#executor = new CommandExecutor({ replica, onError });
    this.#onError = onError;
    this.#ids = ids;
  }

  /** Identifies this web page in the ids of its events. */
  get pageId(): string {
    return this.#ids.pageId;
  }

  get currentFrontier(): string[] {
    return this.#walker.graph.currentFrontier;
  }

  get criticalFrontier(): string[] {
    return this.#walker.graph.criticalFrontier;
  }

  /** The events that aren't permanent yet. */
  get events(): EditEvent<EventOp>[] {
    return this.#walker.graph.events;
  }

  /** Whether a received event follows one that hasn't arrived yet. */
  get hasPendingEvents(): boolean {
    return this.#walker.graph.pendingEvents.length > 0;
  }

  /** Returns an event that follows all events of this replica, unless `fields` overrides that. */
  createEvent(fields: Partial<EditEvent<EventOp>> = {}): EditEvent<EventOp> {
    const deferred = fields.id === undefined ? undefined : this.defferedEvents.get(fields.id);
    if (deferred) return Object.assign(deferred, fields);
    const { frontier = this.currentFrontier, undoOf } = fields;
    return { id: this.#ids.next(frontier), frontier, undoable: undoOf === undefined, ...fields };
  }

  /**
   * Applies a new event of this page that the document already shows. Returns whether that succeeded. A failed event
   * has no effect, and must not be sent to others.
   */
  add(event: EditEvent<EventOp>): boolean {
    const isDone = this.#executor.apply(event);
    if (isDone) this.#walker.graph.sync(event);
    this.#executor.commit();
    return isDone;
  }

  /** The ids of the events that aren't part of a version, oldest first. */
  after(frontier: readonly string[]): string[] {
    return this.#walker.graph.after(frontier).map(({ id }) => id);
  }

  /**
   * Retreats the latest events, so that an event can be added whose author didn't know them. Must be followed by
   * `putBack`.
   */
  takeOut(ids: readonly string[]): void {
    for (const id of [...ids].reverse()) this.#executor.retreat(this.#walker.graph.get(id)!);
  }

  putBack(ids: readonly string[]): void {
    for (const id of ids) this.#executor.advance(this.#walker.graph.get(id)!);
  }

  get(id: string): EditEvent<EventOp> | undefined {
    return this.#walker.graph.get(id);
  }

  /** Whether an event has been added. Pending events don't count. */
  has(id: string): boolean {
    return this.#walker.graph.has(id);
  }

  /** Merges received events, in any order and possibly repeated. Returns the resulting changes. */
  @measuredEntry("receiveFromOthers")
  receive(values: readonly unknown[]): Change[] {
    return runToEnd(this.receiveDeferred(values));
  }

  receiveDeferred(values: readonly unknown[]): Task<Change[]> {
    return this.mergeDeferred(values.flatMap((value) => this.#read(value) ?? []));
  }

  /** Whether the author of the second event had the first. */
  isKnownTo(first: string, second: string): boolean {
    return this.#walker.graph.isReachable(first, second);
  }

  /** Applies events that the document doesn't show yet, such as an undo. Returns the resulting changes. */
  merge(events: readonly EditEvent<EventOp>[]): Change[] {
    return runToEnd(this.mergeDeferred(events));
  }

  /** The document must not be changed before the task has ended. */
  *mergeDeferred(merged: readonly EditEvent<EventOp>[]): Task<Change[]> {
    const { graph } = this.#walker;
    // Permanent events may be received again.
    const events = merged.filter(({ id }) => !isIdTooLow(id, graph.criticalFrontier));
    for (const [index, event] of events.entries()) {
      if (graph.has(event.id)) continue;
      if (!graph.isNext(event)) {
        graph.push(...events.slice(index));
        break;
      }
      yield* this.#executor.applyDeferred(event);
      graph.sync(event);
    }
    yield* this.#walker.walkDeferred(this.#executor);
    return yield* this.#executor.exportDeferred();
  }

  /**
   * Makes a version permanent, with all events that it follows. Later events must follow this version, and can't undo
   * permanent events. Returns a test for removed events and their followers, which must be called in the order of the
   * events.
   */
  setCriticalFrontier(frontier: readonly string[]): BehindTest {
    return runToEnd(this.setCriticalFrontierDeferred(frontier));
  }

  /** The document must not be changed before the task has ended. */
  *setCriticalFrontierDeferred(frontier: readonly string[]): Task<BehindTest> {
    devTraceStyled(TRACE_TAG, "allEvents", this.events);
    const gone = yield* this.#walker.handleCriticalFrontierDeferred(frontier, this.#executor);
    devTraceStyled(TRACE_TAG, "clearIds", gone);
    const behind = new Set<string>();
    return ({ id, frontier: parents }) => {
      if (gone.has(id) || behind.has(id)) return true;
      const isBehind = parents.some((parent) => gone.has(parent) || behind.has(parent));
      if (isBehind) behind.add(id);
      return isBehind;
    };
  }

  #read(value: unknown): EditEvent<EventOp> | undefined {
    const event = readEvent<EventOp>(value);
    if (!event) this.#onError(new ApplyError("CRDTError", "What was received is no event", { received: value }));
    return event;
  }
}
