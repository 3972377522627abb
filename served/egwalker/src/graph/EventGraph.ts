import { devTraceStyled, measured } from "@zorvy/signals";
import type { EditEvent } from "../events/EditEvent.ts";
import { sortTopologically } from "./sortTopologically.ts";

const TRACE_TAG = "EGWalker.EventGraph";

export enum WalkState {
  /** Never carried out. */
  Unseen,
  /** Taken out of effect, while events are carried out that don't know of it. */
  Retreated,
  /** In effect. */
  Applied,
}

/** Events of which each follows the one before, such as those of one page. */
interface Line {
  last: GraphEntry | undefined;
  /** How many of its events are stored. */
  size: number;
}

/** An event in the graph. What it follows is known by the place that it has reached in each line. */
export interface GraphEntry<Event extends EditEvent = EditEvent> {
  readonly event: Event;
  state: WalkState;
  readonly parents: GraphEntry<Event>[];
  readonly children: GraphEntry<Event>[];
  readonly line: Line;
  readonly place: number;
  /** Whether it follows all events that were here before. */
  readonly isLatest: boolean;
  readonly reached: ReadonlyMap<Line, number>;
}

/**
 * The events of a document that may still change their effect, each behind those that it follows. Older ones are behind
 * the critical frontier: they are permanent, and only their ids at that frontier are known.
 */
export class EventGraph<Event extends EditEvent = EditEvent> {
  /** Every event stands behind its parents. */
  readonly #entries = new Map<string, GraphEntry<Event>>();
  readonly #pending = new Map<string, Event>();
  /** The ids of the pending events that follow an event which isn't here. */
  readonly #awaiting = new Map<string, Set<string>>();
  /** In the order in which they came, the last ones first to look at. */
  readonly #order: GraphEntry<Event>[] = [];
  /** What is to be carried out. */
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
   * The events that some of these don't follow, in their order. It looks no further back than to one that all of these
   * follow, and that follows all before it: sessions get long.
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

  /** The events that wait for one that they follow. */
  get pendingEvents(): Event[] {
    return [...this.#pending.values()];
  }

  /** The latest events: what a new one follows. */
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

  /** Stores events that are to be carried out. One that follows an unknown event waits for that. */
  push(...events: readonly Event[]): void {
    for (const event of events) this.#insertOrWait(event, WalkState.Unseen);
  }

  /** Stores events that have been carried out. */
  sync(...events: readonly Event[]): void {
    for (const event of events) this.#insertOrWait(event, WalkState.Applied);
  }

  /** Whether the event follows all others, so that it can be carried out on the document as it is. */
  isNext(event: Event): boolean {
    // One that has waited may be in the graph already, and still has to be carried out.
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

  /** The events of the frontier with all that they follow, each with its side effects behind it. */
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

  /** The events that the frontier doesn't know. */
  after(frontier: Iterable<string>): Event[] {
    const before = new Set(this.before(frontier));
    return this.events.filter((event) => !before.has(event));
  }

  /** Whether neither of two events follows the other. */
  isConcurrent(first: string, second: string): boolean {
    return !this.isReachable(first, second) && !this.isReachable(second, first);
  }

  /** Those of some events that none of the others follows. */
  getFrontierOf(ids: Iterable<string>): string[] {
    const stored = [...new Set(ids)].filter((id) => this.has(id) && !this.get(id)!.sideEffect);
    return stored.filter((id) => !stored.some((other) => other !== id && this.isReachable(id, other)));
  }

  /**
   * Parts events that the frontier doesn't have yet into those that follow all of it, or nothing that it has beside
   * them, and the rest. Only the first can still be merged once the frontier is permanent.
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

  /** Whether an event follows all of these, and nothing that none of them knows. */
  #followsAll({ id }: Event, latest: readonly string[]): boolean {
    const known = this.before([id]).filter((event) => event.id !== id);
    const isBeside = (other: string) =>
      latest.length > 0 && latest.every((last) => last !== other && this.isConcurrent(other, last));
    return (
      !known.some((other) => isBeside(other.id)) && latest.every((last) => known.some((other) => other.id === last))
    );
  }

  /** The places of all events in an order of one's own, as far as what follows what leaves a choice. */
  getOrdering(compare: (first: string, second: string) => number): Map<string, number> {
    const starts = [...this.#entries.values()].filter(({ parents }) => !parents.length);
    const order = sortTopologically(
      starts,
      ({ children }) => children,
      (first, second) => compare(first.event.id, second.event.id),
    );
    return new Map(order.map(({ event }, at) => [event.id, at]));
  }

  /** Makes the event one that no other follows. */
  makeSideEffect(id: string): void {
    const event = this.get(id);
    if (!event) return;
    event.sideEffect = true;
    this.#resetCurrentFrontier();
  }

  /**
   * Removes events that are permanent or discarded, or all: with each of them all that it follows, or all that follow
   * it. Their side effects go along.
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

  /** Forgets the events that wait for others. */
  clearPendingEvents(): void {
    this.#pending.clear();
    this.#awaiting.clear();
  }

  /** Leaves a graph that knows of no event, nor of what is permanent. */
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

  /** Inserts those of the pending events that nothing holds up any more, and then what these have held up. */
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

  /** The pending events that an arrived one has held up. */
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

/** Whether the second is the first, or follows it. */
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
