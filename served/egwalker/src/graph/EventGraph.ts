import { devTraceStyled, measured } from "@zorvy/signals";
import type { EditEvent } from "../events/EditEvent.ts";
import { sortTopologically } from "./sortTopologically.ts";

const TRACE_TAG = "EGWalker.EventGraph";

export enum WalkState {
  /** Never applied. */
  Unseen,
  /** Temporarily taken out, while events are applied whose authors didn't know it. */
  Retreated,
  /** In effect. */
  Applied,
}

/** A chain of events that follow each other, usually those of one web page. */
interface Line {
  last: GraphEntry | undefined;
  /** The number of events of the chain that are still in the graph. */
  size: number;
}

/** An event in the graph. `reached` has the last place in each line that the event follows. */
export interface GraphEntry<Event extends EditEvent = EditEvent> {
  readonly event: Event;
  state: WalkState;
  readonly parents: GraphEntry<Event>[];
  readonly children: GraphEntry<Event>[];
  readonly line: Line;
  readonly place: number;
  /** Whether the event followed all events that were in the graph when it was added. */
  readonly isLatest: boolean;
  readonly reached: ReadonlyMap<Line, number>;
}

/**
 * The events of a document that can still be undone or reordered. Events up to the critical frontier are permanent and
 * removed from the graph; only the ids in that frontier are kept.
 */
export class EventGraph<Event extends EditEvent = EditEvent> {
  /** Every event comes after its parents. */
  readonly #entries = new Map<string, GraphEntry<Event>>();
  readonly #pending = new Map<string, Event>();
  /** By the id of a missing event: the ids of the pending events that follow it. */
  readonly #awaiting = new Map<string, Set<string>>();
  /** In order of arrival. */
  readonly #order: GraphEntry<Event>[] = [];
  /** The events that have not been applied yet. */
  readonly unseen = new Set<GraphEntry<Event>>();
  #criticalFrontier: ReadonlySet<string> = new Set();
  #currentFrontier = new Set<string>();

  get size(): number {
    return this.#entries.size;
  }

  get events(): Event[] {
    return Array.from(this.#entries.values(), ({ event }) => event);
  }

  /**
   * Returns the events that aren't followed by all of `events`, in order of arrival. Because sessions get long, the
   * search stops at the first event that follows everything before it and that all of `events` follow.
   */
  notBefore(events: readonly GraphEntry<Event>[]): GraphEntry<Event>[] {
    const found: GraphEntry<Event>[] = [];
    for (let index = this.#order.length - 1; index >= 0; index--) {
      const entry = this.#order[index]!;
      if (!events.every((next) => precedes(entry, next))) found.push(entry);
      else if (entry.isLatest) break;
    }
    return found.reverse();
  }

  /** The events that wait for an event that they follow. */
  get pendingEvents(): Event[] {
    return [...this.#pending.values()];
  }

  /** The ids of the latest events, which a new event follows. */
  get currentFrontier(): string[] {
    return [...this.#currentFrontier].sort();
  }

  get criticalFrontier(): string[] {
    return [...this.#criticalFrontier].sort();
  }

  has(id: string): boolean {
    return this.#entries.has(id);
  }

  get(id: string): Event | undefined {
    return this.#entries.get(id)?.event;
  }

  /**
   * Adds events that have not been applied yet. An event waits until all events that it follows have been added.
   */
  push(...events: readonly Event[]): void {
    for (const event of events) this.#insertOrWait(event, WalkState.Unseen);
  }

  /** Adds events that have already been applied. */
  sync(...events: readonly Event[]): void {
    for (const event of events) this.#insertOrWait(event, WalkState.Applied);
  }

  /** Whether an event follows all others, so that it can be applied to the document as it is. */
  isNext(event: Event): boolean {
    // A pending event may already be in the graph but not applied yet.
    return (
      this.#canInsert(event) &&
      [...this.#currentFrontier].every((id) => event.frontier.includes(id)) &&
      event.frontier.every((id) => this.#entries.get(id)?.state !== WalkState.Unseen)
    );
  }

  /** Whether the second event follows the first, directly or not. */
  isReachable(first: string, second: string): boolean {
    if (this.#criticalFrontier.has(second)) return false;
    if (this.#criticalFrontier.has(first)) return true;
    const [from, to] = [this.#entries.get(first), this.#entries.get(second)];
    return !!from && !!to && precedes(from, to);
  }

  /** Returns the events of the frontier and all that they follow, each with its side effects. */
  before(frontier: Iterable<string>): Event[] {
    const targets = Array.from(frontier, (id) => this.#entries.get(id)).filter((entry) => entry !== undefined);
    const found = new Set<Event>();
    for (const entry of this.#entries.values()) {
      if (entry.event.sideEffect || !targets.some((target) => precedes(entry, target))) continue;
      found.add(entry.event);
      for (const child of entry.children) if (child.event.sideEffect) found.add(child.event);
    }
    return [...found];
  }

  /** Returns the events that aren't part of the version `frontier`. */
  after(frontier: Iterable<string>): Event[] {
    const before = new Set(this.before(frontier));
    return this.events.filter((event) => !before.has(event));
  }

  /** Whether neither of two events follows the other. */
  isConcurrent(first: string, second: string): boolean {
    return !this.isReachable(first, second) && !this.isReachable(second, first);
  }

  /** Returns the events among `ids` that no other of them follows. */
  getFrontierOf(ids: Iterable<string>): string[] {
    const stored = [...new Set(ids)].filter((id) => this.has(id) && !this.get(id)!.sideEffect);
    return stored.filter((id) => !stored.some((other) => other !== id && this.isReachable(id, other)));
  }

  /**
   * Divides the events that aren't part of the version `frontier`. An event is accepted if it follows the whole
   * frontier and no event that is concurrent with it, because only such an event can still be merged once the frontier
   * is permanent.
   */
  filterReachableFromCritical(
    frontier: readonly string[],
    events: Iterable<Event>,
  ): readonly [accepted: Event[], rejected: Event[]] {
    const latest = [...new Set(frontier)].filter((id) => !this.#criticalFrontier.has(id));
    const [accepted, rejected]: [Event[], Event[]] = [[], []];
    for (const event of events) {
      if (frontier.some((id) => id === event.id || this.isReachable(event.id, id))) continue;
      (this.#followsAll(event, latest) ? accepted : rejected).push(event);
    }
    return [accepted, rejected];
  }

  /** Whether an event follows all of `latest`, and no event that is concurrent with all of them. */
  #followsAll({ id }: Event, latest: readonly string[]): boolean {
    const known = this.before([id]).filter((event) => event.id !== id);
    const isBeside = (other: string) =>
      latest.length > 0 && latest.every((last) => last !== other && this.isConcurrent(other, last));
    return (
      !known.some((other) => isBeside(other.id)) && latest.every((last) => known.some((other) => other.id === last))
    );
  }

  /** Returns the index of each event in a topological order that prefers the order of `compare`. */
  getOrdering(compare: (first: string, second: string) => number): Map<string, number> {
    const starts = [...this.#entries.values()].filter(({ parents }) => !parents.length);
    const order = sortTopologically(
      starts,
      ({ children }) => children,
      (first, second) => compare(first.event.id, second.event.id),
    );
    return new Map(order.map(({ event }, at) => [event.id, at]));
  }

  /** Marks an event as a side effect, which no other event follows. */
  makeSideEffect(id: string): void {
    const event = this.get(id);
    if (!event) return;
    event.sideEffect = true;
    this.#resetCurrentFrontier();
  }

  /**
   * Removes permanent or discarded events, or all events by default. `ids` must include either everything that an event
   * follows or everything that follows it. Side effects are removed with their event.
   */
  clearConcreteEvents(ids: Iterable<string> = this.#entries.keys()): void {
    const gone = [...ids].flatMap((id) => [id, ...this.#sideEffectsOf(id)]);
    for (const id of new Set(gone.reverse())) {
      devTraceStyled(TRACE_TAG, "clearConcreteEvents", id);
      const entry = this.#entries.get(id);
      if (!entry) {
        devTraceStyled(TRACE_TAG, "clearConcreteEvents", id, "not found");
        continue;
      }
      this.#entries.delete(id);
      this.unseen.delete(entry);
      entry.line.size--;
      if (entry.line.last === entry) entry.line.last = entry.parents.find(({ line }) => line === entry.line);
      for (const parent of entry.parents) parent.children.splice(parent.children.indexOf(entry), 1);
      for (const { parents } of entry.children) parents.splice(parents.indexOf(entry), 1);
    }
    if (this.#order.length > this.#entries.size) {
      this.#order.length = 0;
      this.#order.push(...this.#entries.values());
    }
    this.#resetCurrentFrontier();
  }

  /** Removes the events that wait for others. */
  clearPendingEvents(): void {
    this.#pending.clear();
    this.#awaiting.clear();
  }

  /** Removes all events and the critical frontier. */
  destroy(): void {
    this.clearConcreteEvents();
    this.clearPendingEvents();
    this.setCritical([]);
  }

  setCritical(frontier: Iterable<string>): void {
    this.#criticalFrontier = new Set(frontier);
    this.#resetCurrentFrontier();
    this.#insertPending(this.#pending.keys());
  }

  #sideEffectsOf(id: string): string[] {
    const children = this.#entries.get(id)?.children ?? [];
    return children.filter(({ event }) => event.sideEffect).map(({ event }) => event.id);
  }

  @measured("tryInsert")
  #insertOrWait(event: Event, state: WalkState): void {
    if (this.has(event.id)) return;
    if (this.#canInsert(event)) {
      this.#insert(event, state);
      this.#insertPending(this.#takeAwaiting(event.id));
      return;
    }
    for (const id of event.frontier) {
      if (!this.has(id)) this.#awaiting.set(id, (this.#awaiting.get(id) ?? new Set()).add(event.id));
    }
    this.#pending.set(event.id, event);
  }

  /** Adds the pending events that can be added now, and then those that waited for them. */
  #insertPending(pending: Iterable<string>): void {
    const ids = [...pending];
    for (const id of ids) {
      const event = this.#pending.get(id);
      if (!event || !this.#canInsert(event)) continue;
      this.#pending.delete(id);
      this.#insert(event, WalkState.Unseen);
      ids.push(...this.#takeAwaiting(id));
    }
  }

  /** Returns the pending events that waited for `arrived`, and stops tracking them. */
  #takeAwaiting(arrived: string): Iterable<string> {
    const ids = this.#awaiting.get(arrived) ?? [];
    this.#awaiting.delete(arrived);
    return ids;
  }

  #canInsert({ id, frontier }: Event): boolean {
    if (this.has(id)) return false;
    if (!frontier.length) return !this.#criticalFrontier.size;
    return frontier.every((parent) => this.has(parent) || this.#criticalFrontier.has(parent));
  }

  #insert(event: Event, state: WalkState): void {
    const parents = [...new Set(event.frontier)]
      .map((id) => this.#entries.get(id))
      .filter((parent) => parent !== undefined);
    const open = parents.filter((parent) => parent.line.last === parent);
    const previous = open.find((parent) => pageOf(parent.event) === pageOf(event)) ?? open[0];
    const line = previous?.line ?? { last: undefined, size: 0 };
    const place = previous ? previous.place + 1 : 0;
    const reached = previous && parents.length === 1 ? previous.reached : reachedBy(parents);
    const isLatest = !event.sideEffect && [...this.#currentFrontier].every((id) => event.frontier.includes(id));
    const entry: GraphEntry<Event> = { event, state, parents, children: [], line, place, isLatest, reached };
    this.#order.push(entry);
    if (state === WalkState.Unseen) this.unseen.add(entry);
    line.last = entry;
    line.size++;
    for (const parent of parents) parent.children.push(entry);
    this.#entries.set(event.id, entry);
    if (event.sideEffect) return;
    for (const id of event.frontier) this.#currentFrontier.delete(id);
    this.#currentFrontier.add(event.id);
  }

  #resetCurrentFrontier(): void {
    const latest = [...this.#entries.values()].filter(
      ({ event, children }) => !event.sideEffect && children.every((child) => child.event.sideEffect),
    );
    this.#currentFrontier = new Set(latest.length ? latest.map(({ event }) => event.id) : this.#criticalFrontier);
  }
}

/** Whether both events are the same, or the second follows the first. */
export function precedes(first: GraphEntry, second: GraphEntry): boolean {
  if (first.line === second.line) return first.place <= second.place;
  return first.place <= (second.reached.get(first.line) ?? -1);
}

function reachedBy(parents: readonly GraphEntry[]): Map<Line, number> {
  const reached = new Map<Line, number>();
  const reach = (line: Line, place: number) => {
    if (line.size && place > (reached.get(line) ?? -1)) reached.set(line, place);
  };
  for (const parent of parents) {
    for (const [line, place] of parent.reached) reach(line, place);
    reach(parent.line, parent.place);
  }
  return reached;
}

function pageOf({ id }: EditEvent): string {
  return id.slice(id.indexOf(".") + 1);
}
