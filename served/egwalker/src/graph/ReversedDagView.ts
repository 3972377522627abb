/*
 * Walks a graph from later nodes back to earlier ones. `values` and `entries` both run through the
 * iterator, which looks up each id from `keys`, so each new iteration asks the graph for its order
 * again.
 */
import type { EventDag } from "./EventDag.ts";

/** Iterates over a graph in reverse topological order. */
export class ReversedDagView<Value> {
  constructor(private readonly dag: EventDag<Value>) {}

  keys(): Iterable<string> {
    return this.dag.getTopologicalOrder().reverse();
  }

  *values(): Generator<Value, undefined> {
    for (const [, value] of this) yield value;
  }

  entries(): Generator<[id: string, value: Value], undefined> {
    return this[Symbol.iterator]();
  }

  *[Symbol.iterator](): Generator<[id: string, value: Value], undefined> {
    for (const id of this.keys()) yield [id, this.dag.get(id)!];
  }
}
