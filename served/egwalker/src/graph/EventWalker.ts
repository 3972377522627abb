import { consoleLogger, measured } from "@zorvy/signals";
import { runToEnd, type Task } from "@zorvy/utils";
import type { EditEvent } from "../events/EditEvent.ts";
import { EventGraph, type GraphEntry, precedes, WalkState } from "./EventGraph.ts";

/** Applies the steps of a walk. */
export interface WalkExecutor<Event extends EditEvent> {
  applyDeferred(event: Event): Task<unknown>;
  retreat(event: Event): void;
  advance(event: Event): void;
  release(event: Event): void;
}

/**
 * Merges the new events of a graph into a document. Each is applied to the version that its author saw: all other
 * events are retreated until then.
 */
export class EventWalker<Event extends EditEvent = EditEvent> {
  readonly graph = new EventGraph<Event>();

  @measured("walk")
  walk(executor: WalkExecutor<Event>): void {
    runToEnd(this.walkDeferred(executor));
  }

  /** The graph and the document must not be changed before the task has ended. */
  *walkDeferred(executor: WalkExecutor<Event>): Task<void> {
    const unseen = [...this.graph.unseen];
    if (!unseen.length) return;
    const first = unseen.filter(({ parents }) => parents.every(({ state }) => state !== WalkState.Unseen));
    // Events that all new ones follow don't have to be retreated.
    const movable = this.graph.notBefore(first).filter(({ event }) => !event.sideEffect);
    let last: GraphEntry<Event> | undefined;
    for (const start of unseen) {
      // An event that directly follows the last one needs no retreats, so each branch is walked to its end.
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
   * Makes a version permanent, with all events that it follows. Returns their ids. They are removed from the graph.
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

  /** Removes all events, but keeps the critical frontier. */
  clear(): void {
    this.graph.clearConcreteEvents();
    this.graph.clearPendingEvents();
  }

  /**
   * Returns a function that sorts all events by `compare`, as `EventGraph.getOrdering` does. The order is only
   * recalculated after the frontier has changed.
   */
  getCachedOrdering(compare: (first: string, second: string) => number): () => ReadonlyMap<string, number> {
    let known: { readonly version: string; readonly ordering: ReadonlyMap<string, number> } | undefined;
    return () => {
      const version = this.graph.currentFrontier.join();
      if (known?.version !== version) known = { version, ordering: this.graph.getOrdering(compare) };
      return known.ordering;
    };
  }

  /** Divides the events into those that are part of a version and the others. */
  slice(frontier: readonly string[]): readonly [before: Event[], after: Event[]] {
    return [this.graph.before(frontier), this.graph.after(frontier)];
  }

  /**
   * Compares events by causality: returns 1 if the second follows the first, -1 if the first follows the second, and 0
   * if they are concurrent.
   */
  cmpOpIds(first: string, second: string): number {
    if (first === second) return 0;
    if (this.graph.isReachable(first, second)) return 1;
    return this.graph.isReachable(second, first) ? -1 : 0;
  }
}

/** Retreats all events that `target` doesn't follow, and advances those that it does. */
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

/** Returns a child that can be applied next. */
function nextOf<Event extends EditEvent>({ children }: GraphEntry<Event>): GraphEntry<Event> | undefined {
  return children.find(
    ({ state, parents }) => state === WalkState.Unseen && parents.every((parent) => parent.state !== WalkState.Unseen),
  );
}
