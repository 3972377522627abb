import { consoleLogger, measured } from "@zorvy/signals";
import { runToEnd, type Task } from "@zorvy/utils";
import type { EditEvent } from "../events/EditEvent.ts";
import { EventGraph, type GraphEntry, precedes, WalkState } from "./EventGraph.ts";

/** What carries the steps of a walk out. */
export interface WalkExecutor<Event extends EditEvent> {
  applyDeferred(event: Event): Task<unknown>;
  retreat(event: Event): void;
  advance(event: Event): void;
  release(event: Event): void;
}

/**
 * Brings a document up to date with the graph. Each new event is carried out on the document that its author saw:
 * whatever the event doesn't follow is taken out of effect for that long.
 */
export class EventWalker<Event extends EditEvent = EditEvent> {
  readonly graph = new EventGraph<Event>();

  @measured("walk")
  walk(executor: WalkExecutor<Event>): void {
    runToEnd(this.walkDeferred(executor));
  }

  /** Nothing else may change the graph or the document before it has ended. */
  *walkDeferred(executor: WalkExecutor<Event>): Task<void> {
    const unseen = [...this.graph.unseen];
    if (!unseen.length) return;
    const first = unseen.filter(({ parents }) => parents.every(({ state }) => state !== WalkState.Unseen));
    // What all new events follow stays in effect.
    const movable = this.graph.notBefore(first).filter(({ event }) => !event.sideEffect);
    let last: GraphEntry<Event> | undefined;
    for (const start of unseen) {
      // Going on behind the last event costs no step, so that each branch is walked to its end.
      for (let entry: GraphEntry<Event> | undefined = start; entry?.state === WalkState.Unseen; entry = nextOf(entry)) {
        const isNext = last && entry.event.frontier.length === 1 && entry.parents[0] === last;
        if (!isNext) yield* goTo(entry, movable, executor);
        entry.state = WalkState.Applied;
        this.graph.unseen.delete(entry);
        yield* executor.applyDeferred(entry.event);
        if (!entry.event.sideEffect) last = entry;
      }
    }
    for (const entry of movable) if (entry.state === WalkState.Retreated) advance(entry, executor);
  }

  /**
   * Makes a version permanent, with all that it follows. Returns the ids of those events, which are gone from the
   * graph.
   */
  handleCriticalFrontier(frontier: readonly string[], executor: WalkExecutor<Event>): Set<string> {
    return runToEnd(this.handleCriticalFrontierDeferred(frontier, executor));
  }

  @measured("handleCriticalFrontier")
  *handleCriticalFrontierDeferred(frontier: readonly string[], executor: WalkExecutor<Event>): Task<Set<string>> {
    consoleLogger.log("handleCriticalFrontier:", frontier);
    const events = this.graph.before(frontier);
    for (const event of events) {
      executor.release(event);
      yield;
    }
    const ids = new Set(events.map(({ id }) => id));
    this.graph.clearConcreteEvents(ids);
    this.graph.setCritical(frontier);
    return ids;
  }

  /** Removes all events. What is permanent stays so. */
  clear(): void {
    this.graph.clearConcreteEvents();
    this.graph.clearPendingEvents();
  }

  /**
   * Returns what gives the order of all events by a rule of one's own. It is worked out anew only once there are later
   * ones.
   */
  getCachedOrdering(compare: (first: string, second: string) => number): () => ReadonlyMap<string, number> {
    let known: { readonly version: string; readonly ordering: ReadonlyMap<string, number> } | undefined;
    return () => {
      const version = this.graph.currentFrontier.join();
      if (known?.version !== version) known = { version, ordering: this.graph.getOrdering(compare) };
      return known.ordering;
    };
  }

  /** Parts the events into those that a version has and those that it hasn't. */
  slice(frontier: readonly string[]): readonly [before: Event[], after: Event[]] {
    return [this.graph.before(frontier), this.graph.after(frontier)];
  }

  /**
   * Compares by what follows what: the earlier event is the greater one, and those that don't know of each other are
   * equal.
   */
  cmpOpIds(first: string, second: string): number {
    if (first === second) return 0;
    if (this.graph.isReachable(first, second)) return 1;
    return this.graph.isReachable(second, first) ? -1 : 0;
  }
}

/** Puts just those events into effect that the entry follows. */
function* goTo<Event extends EditEvent>(
  target: GraphEntry<Event>,
  movable: readonly GraphEntry<Event>[],
  executor: WalkExecutor<Event>,
): Task<void> {
  for (let index = movable.length - 1; index >= 0; index--) {
    const entry = movable[index]!;
    if (entry.state !== WalkState.Applied || precedes(entry, target)) continue;
    entry.state = WalkState.Retreated;
    executor.retreat(entry.event);
    yield;
  }
  for (const entry of movable) {
    if (entry.state !== WalkState.Retreated || !precedes(entry, target)) continue;
    advance(entry, executor);
    yield;
  }
}

function advance<Event extends EditEvent>(entry: GraphEntry<Event>, executor: WalkExecutor<Event>): void {
  entry.state = WalkState.Applied;
  executor.advance(entry.event);
}

/** An event that can be carried out behind this one. */
function nextOf<Event extends EditEvent>({ children }: GraphEntry<Event>): GraphEntry<Event> | undefined {
  return children.find(
    ({ state, parents }) => state === WalkState.Unseen && parents.every((parent) => parent.state !== WalkState.Unseen),
  );
}
