import { devTraceStyled, measuredEntry } from "@zorvy/signals";
import { runToEnd, type Task } from "@zorvy/utils";
import type { EditEvent, Op } from "../events/EditEvent.ts";
import { EventIds, isNotAfter } from "../events/eventIds.ts";
import { readEvent } from "../events/readEvent.ts";
import { ApplyError } from "../executor/ApplyError.ts";
import { CommandExecutor, type Replica } from "../executor/CommandExecutor.ts";
import { EventWalker } from "../graph/EventWalker.ts";

export interface EventManagerOptions<EventOp extends Op, Change extends Op> {
  readonly replica: Replica<EventOp, Change>;
  /** An event, or a part of the work for one, has failed. The document is as if the event had no effect. */
  readonly onError: (error: ApplyError) => void;
  readonly ids?: EventIds;
}

/** Whether an event is gone, or follows one that is. */
type BehindTest = (event: Pick<EditEvent, "id" | "frontier">) => boolean;

const TRACE_TAG = "EGWalker.EventManager";

/**
 * Makes the events of this page, and merges them with those of others. All replicas that have the same events are
 * equal.
 */
export class EventManager<EventOp extends Op = Op, Change extends Op = Op> {
  /** Events that were begun and get the rest of their fields later, by their ids. */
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

  /** Names this page in the ids of its events. */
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

  /** Whether something that was received follows an event that isn't here. */
  get hasPendingEvents(): boolean {
    return this.#walker.graph.pendingEvents.length > 0;
  }

  /** An event that follows all that this replica has, unless the fields say more of it. */
  createEvent(fields: Partial<EditEvent<EventOp>> = {}): EditEvent<EventOp> {
    const deferred = fields.id === undefined ? undefined : this.defferedEvents.get(fields.id);
    if (deferred) return Object.assign(deferred, fields);
    const { frontier = this.currentFrontier, undoOf } = fields;
    return { id: this.#ids.next(frontier), frontier, undoable: undoOf === undefined, ...fields };
  }

  /**
   * Carries out an event that was made here, and that the document shows already. Returns whether that could be done:
   * if not, nothing is left of the event, and nobody else may get it.
   */
  add(event: EditEvent<EventOp>): boolean {
    const isDone = this.#executor.apply(event);
    if (isDone) this.#walker.graph.sync(event);
    this.#executor.commit();
    return isDone;
  }

  /** The events that a version doesn't have, oldest first. */
  after(frontier: readonly string[]): string[] {
    return this.#walker.graph.after(frontier).map(({ id }) => id);
  }

  /**
   * Takes the latest events out of effect, so that one can be added which doesn't know them. They have to be put back
   * then.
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

  /** Whether an event is here already. One that waits for others isn't. */
  has(id: string): boolean {
    return this.#walker.graph.has(id);
  }

  /** Merges what has come from elsewhere, known or not, in any order. Returns what has changed. */
  @measuredEntry("receiveFromOthers")
  receive(values: readonly unknown[]): Change[] {
    return runToEnd(this.receiveDeferred(values));
  }

  receiveDeferred(values: readonly unknown[]): Task<Change[]> {
    return this.mergeDeferred(values.flatMap((value) => this.#read(value) ?? []));
  }

  /** Whether the second event was made by somebody who had the first. */
  isKnownTo(first: string, second: string): boolean {
    return this.#walker.graph.isReachable(first, second);
  }

  /**
   * Carries out events that the document doesn't show yet, such as one that undoes another. Returns what they have
   * changed.
   */
  merge(events: readonly EditEvent<EventOp>[]): Change[] {
    return runToEnd(this.mergeDeferred(events));
  }

  /** Nothing else may change the document before it has ended. */
  *mergeDeferred(merged: readonly EditEvent<EventOp>[]): Task<Change[]> {
    const { graph } = this.#walker;
    // What is permanent may come once more.
    const events = merged.filter(({ id }) => !isNotAfter(id, graph.criticalFrontier));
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
   * Makes a version permanent, with all that it follows. Every later event has to follow it, and none may undo what is
   * behind it. Returns what knows the events that are gone, and those that follow one of them if it is asked in their
   * order.
   */
  setCriticalFrontier(frontier: readonly string[]): BehindTest {
    return runToEnd(this.setCriticalFrontierDeferred(frontier));
  }

  /** Nothing else may change the document before it has ended. */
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
