import { VError, type VErrorOptions } from "../errors/VError.ts";

/** Orders its first value before its second. An edge with a missing value is ignored. */
export type Edge<T> = readonly [from: T | null | undefined, to: T | null | undefined];

export class TopoSortError extends VError {
  override name = "TopoSortError";
  readonly node: unknown;

  constructor(message: string, { node, ...options }: VErrorOptions & { node?: unknown } = {}) {
    super(message, { ...options, additional: { ...options.additional, node } });
    this.node = node;
  }
}

/**
 * Sorts nodes so that every edge points forward. Nodes without edges keep their order. If only edges are given, sorts
 * the values that occur in them. Throws a `TopoSortError` for a cycle and for an edge to a node that isn't listed.
 */
export function topoSort<T>(edges: readonly Edge<T>[]): T[];
export function topoSort<T>(nodes: Iterable<T>, edges: readonly Edge<T>[]): T[];
export function topoSort<T>(...args: [readonly Edge<T>[]] | [Iterable<T>, readonly Edge<T>[]]): T[] {
  const edges = args[1] ?? (args[0] as readonly Edge<T>[]);
  const nodes = new Set(args[1] ? (args[0] as Iterable<T>) : edges.flat().filter(isPresent));

  const successors = new Map<T, Set<T>>();
  for (const [from, to] of edges) {
    if (!isPresent(from) || !isPresent(to)) continue;
    const known = successors.get(from);
    if (known) known.add(to);
    else successors.set(from, new Set([to]));
  }

  // Nodes are added from the last to the first.
  const sorted: T[] = [];
  const visited = new Set<T>();
  const path = new Set<T>();
  const visit = (node: T) => {
    if (path.has(node)) throw new TopoSortError("Cyclic dependency", { node });
    if (!nodes.has(node)) throw new TopoSortError("Missing node", { node });
    if (visited.has(node)) return;
    visited.add(node);
    path.add(node);
    for (const next of [...(successors.get(node) ?? [])].reverse()) visit(next);
    path.delete(node);
    sorted.push(node);
  };
  for (const node of [...nodes].reverse()) visit(node);
  return sorted.reverse();
}

/** An empty string is a missing value, as in a reference that was left empty. */
function isPresent<T>(value: T | null | undefined): value is T {
  return value !== undefined && value !== null && value !== "";
}
