/*
 * Compares `EventDag` with `EventGraph` on a generated graph, and checks its sorting, errors and
 * debug output on small ones. The first test also removes nodes and compares the result with a
 * graph built from the remaining edges alone, so that stale bits would show up as differences.
 */
import { afterEach, describe, expect, it, vi } from "vitest";
import { EventDag } from "./EventDag.ts";
import { EventGraph } from "./EventGraph.ts";

afterEach(() => void vi.restoreAllMocks());

/**
 * Builds a graph from text such as "a>b b>c". Nodes get their local ids in the order in which they
 * are first mentioned.
 */
function dagOf(edges: string): EventDag<string> {
  const dag = new EventDag<string>();
  for (const edge of edges.split(" ")) {
    const [from, to] = edge.split(">") as [string, string];
    for (const id of [from, to]) if (!dag.has(id)) dag.set(id, id.toUpperCase());
    dag.addEdge(from, to);
  }
  return dag;
}

describe("EventDag", () => {
  it("finds the same reachable nodes as EventGraph, and the right ones after nodes are removed", () => {
    // The fixed seed gives the same graph in every run.
    let seed = 7;
    const below = (limit: number) => (seed = (seed * 48271) % 2147483647) % limit;
    const [dag, graph] = [new EventDag<number>(), new EventGraph()];
    for (let index = 0; index < 150; index++) {
      // One parent is any earlier node and the other is one of the last four, so node 10 gets one
      // from 6 to 9. Parents have lower numbers than their child, which rules out cycles, and the
      // set drops a parent that was picked twice.
      const parents = index ? [...new Set([below(index), index - 1 - below(Math.min(index, 4))])].map(String) : [];
      dag.set(`${index}`, index);
      for (const parent of parents) dag.addEdge(parent, `${index}`);
      graph.sync({ id: `${index}`, frontier: parents, undoable: true });
    }
    const ids = dag.toOrdered(Array.from({ length: 150 }, (_, index) => `${index}`));
    const wrong = ids.filter((from) => ids.some((to) => dag.isReachable(from, to) !== graph.isReachable(from, to)));
    // The capacity doubles from 64 to 128 and then to 256 to hold 150 nodes.
    expect([dag.debugGetCapacity(), wrong, dag.debugCheckTransitivity()]).toEqual([256, [], { broken: [] }]);
    expect(ids.filter((id, at) => dag.getParentsOf(id)!.some((parent) => ids.indexOf(parent) > at))).toEqual([]);

    const removed = ["3", "40", "41", "77", "149"];
    dag.clear(...removed);
    const rest = new EventDag<number>();
    for (const [id, value] of dag) rest.set(id, value);
    // All nodes must exist before this loop, because `addEdge` throws if one is missing.
    for (const [id] of dag) for (const [child] of dag.getChildren(id)) rest.addEdge(id, child);
    const left = [...dag.keys()];
    expect(left.filter((from) => left.some((to) => dag.isReachable(from, to) !== rest.isReachable(from, to)))).toEqual(
      [],
    );
    // Adding a node after the removal checks that the shortened bit sets grow again.
    expect([left.length, dag.set("new", 0).addEdge("148", "new").isReachable("0", "new")]).toEqual([145, true]);
  });

  it("sorts shorter branches first, or as the given comparison says", () => {
    const dag = dagOf("a>b b>c a>d");
    expect([dag.getTopologicalOrder(), [...dag.reversed.keys()]]).toEqual([
      ["a", "d", "b", "c"],
      ["c", "b", "d", "a"],
    ]);
    expect([...dag.getOrdering((first, second) => (first < second ? -1 : 1)).keys()]).toEqual(["a", "b", "c", "d"]);
    // An unknown id sorts last, and therefore first in the reversed order.
    expect(dag.toReversedOrdered(["a", "none", "c"])).toEqual(["none", "c", "a"]);
    expect(() => dag.addEdge("c", "a")).toThrow("addEdge: will create a cycle");
    expect(() => dag.addEdge("c", "none")).toThrow("addEdge: node not found");
  });

  it("prints its nodes", () => {
    const lines: string[] = [];
    vi.spyOn(console, "log").mockImplementation((line) => void lines.push(line));
    const dag = dagOf("a>b");
    dag.debugPrintNode("b");
    dag.debugPrintNode("c");
    dag.debugPrintGraph();
    expect(lines.map((line) => line.replace(/0{20,}/, "…"))).toEqual([
      "[DEBUG] Node b (localId=1):",
      "  parents: [a]",
      "  children: []",
      "  reachable bits: 01…",
      "  reachedFrom bits: 11…",
      "  reachable nodes: [b]",
      "  reachedFrom nodes: [a, b]",
      "[DEBUG] Node c not found in graph",
      "[DEBUG] === GRAPH STATE ===",
      "[DEBUG] Total nodes: 2",
      "[DEBUG] Node list:",
      "  a (localId=0)",
      "  b (localId=1)",
      "[DEBUG] ==================",
    ]);
  });
});
