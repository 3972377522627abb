/*
 * Checks the event graph and the walker through the steps that an executor receives. `sync` adds
 * events as already applied and `push` adds them as new, so a later walk reports steps only for
 * what was pushed and for the known events that it has to move. Steps are written as strings: a
 * plain id is applied, "-" is retreated, "+" is advanced and "!" is released. The last test
 * compares reachability in a large generated graph with sets of predecessors that it computes
 * itself.
 */
import { describe, expect, it } from "vitest";
import type { EditEvent } from "../events/EditEvent.ts";
import { EventWalker } from "./EventWalker.ts";

function event(id: string, ...frontier: string[]): EditEvent {
  return { id, frontier, undoable: true };
}

/** Records the steps of each walk. */
function openWalker() {
  const walker = new EventWalker();
  const steps: string[] = [];
  const step = (sign: string) => (event: EditEvent) => void steps.push(sign + event.id);
  const executor = {
    *applyDeferred(event: EditEvent) {
      yield;
      steps.push(event.id);
    },
    retreat: step("-"),
    advance: step("+"),
    release: step("!"),
  };
  const walk = () => {
    walker.walk(executor);
    // `splice(0)` empties the shared list, so each returned string holds only the steps since the
    // last call.
    return steps.splice(0).join(" ");
  };
  const makeCritical = (...frontier: string[]) => {
    walker.handleCriticalFrontier(frontier, executor);
    return steps.splice(0).join(" ");
  };
  return { walker, graph: walker.graph, walk, makeCritical };
}

describe("a walk", () => {
  // In the case with two branches, the walk goes from b straight on to its child d. Before c it
  // retreats d and then b, children first, because c follows neither. After e it advances them in
  // the opposite order, which gives "b d -d -b c e +b +d".
  it.each([
    ["an event that follows all others", [event("a"), event("b", "a")], [event("c", "b")], "c"],
    ["an event that is concurrent with the last one", [event("a"), event("b", "a")], [event("c", "a")], "-b c +b"],
    [
      "two events that are concurrent with the last one",
      [event("a"), event("b", "a")],
      [event("c", "a"), event("d", "a")],
      "-b c -c d +b +c",
    ],
    [
      "concurrent branches one after the other",
      [event("a")],
      [event("b", "a"), event("c", "a"), event("d", "b"), event("e", "c")],
      "b d -d -b c e +b +d",
    ],
    [
      "an event that joins branches",
      [event("a"), event("b", "a"), event("c", "a")],
      [event("d", "b"), event("e", "c", "d")],
      "-c d +c e",
    ],
  ])("applies %s", (_, known, added, expected) => {
    const { graph, walk } = openWalker();
    graph.sync(...known);
    graph.push(...added);
    // The second walk must be empty, as a walk leaves no event unseen and puts retreated ones
    // back.
    expect([walk(), walk()]).toEqual([expected, ""]);
  });
});

describe("EventGraph", () => {
  it("keeps an event pending until those that it follows have arrived", () => {
    const { graph, walk } = openWalker();
    graph.push(event("c", "b"), event("b", "a"));
    expect([graph.size, graph.pendingEvents.length, walk()]).toEqual([0, 2, ""]);
    graph.sync(event("a"));
    // Once a arrives, b and c leave the pending list, but d can't be next before the walk has
    // applied c.
    expect([graph.pendingEvents, graph.isNext(event("d", "c"))]).toEqual([[], false]);
    expect([walk(), graph.currentFrontier, graph.isNext(event("d", "c"))]).toEqual(["b c", ["c"], true]);
    graph.push(event("b", "a"));
    expect(walk()).toBe("");
  });

  it("adds the latest version of a pending event, and events without parents once nothing is permanent", () => {
    const { graph, walk } = openWalker();
    graph.setCritical(["old"]);
    // Both versions of b share one pending entry, so two events wait: b and a. While "old" is
    // critical, even a has to wait, as it has no parents.
    graph.push(event("b", "a"), { ...event("b", "a"), actionName: "new" }, event("a"));
    expect([walk(), graph.pendingEvents.length]).toEqual(["", 2]);
    graph.setCritical([]);
    expect([walk(), graph.get("b")!.actionName]).toEqual(["a b", "new"]);
    graph.destroy();
    expect([graph.events, graph.currentFrontier, graph.criticalFrontier]).toEqual([[], [], []]);
  });

  it("makes events up to the critical frontier permanent", () => {
    const { graph, walk, makeCritical } = openWalker();
    graph.sync(event("a"), event("b", "a"), event("c", "a"), event("d", "b", "c"));
    expect([makeCritical("b", "c"), graph.events.map(({ id }) => id)]).toEqual(["!a !b !c", ["d"]]);
    // x has no parents, so it stays pending now that a critical frontier exists. The parents of e
    // are removed events, but they are that frontier, so e is accepted as concurrent with d.
    graph.push(event("x"), event("e", "c", "b"));
    expect([walk(), graph.pendingEvents.length, graph.currentFrontier]).toEqual(["-d e +d", 1, ["d", "e"]]);
    // Removed events can still be asked about: b still counts as a predecessor of d, but no longer
    // as reachable from itself.
    expect([graph.isReachable("b", "d"), graph.isReachable("d", "b"), graph.isReachable("b", "b")]).toEqual([
      true,
      false,
      false,
    ]);
    // Repeating a critical frontier releases nothing. The current frontier outlives the events
    // that formed it.
    expect([makeCritical("b", "c"), makeCritical("d", "e"), graph.currentFrontier]).toEqual(["", "!d !e", ["d", "e"]]);
  });

  it("leaves side effects out of the frontier, and removes them with their event", () => {
    const { graph, makeCritical } = openWalker();
    graph.sync(event("a"), event("c", "a"), event("b", "a"), event("d", "c"));
    graph.makeSideEffect("b");
    expect([graph.currentFrontier, graph.isNext(event("e", "d"))]).toEqual([["d"], true]);
    // c doesn't follow b, yet b is released too: as a side effect it goes together with its parent
    // a.
    expect([makeCritical("c"), graph.currentFrontier]).toEqual(["!a !b !c", ["d"]]);
  });

  it("separates events that can still be merged with a version, and sorts events by a given comparison", () => {
    const { walker, graph } = openWalker();
    graph.sync(event("a"), event("b", "a"), event("c", "a"), event("d", "b"), event("e", "b", "c"), event("f", "c"));
    const idsOf = (events: readonly EditEvent[]) => events.map(({ id }) => id).join("");
    // e follows b but also c, which is concurrent with b, so it lands in the second group. With
    // both b and c as the version, e moves to the first. Events of the version itself, and those
    // before it, are in neither.
    expect(graph.filterReachableFromCritical(["b"], graph.events).map(idsOf)).toEqual(["d", "cef"]);
    expect(graph.filterReachableFromCritical(["b", "c"], graph.events).map(idsOf)).toEqual(["e", "df"]);
    // a is dropped because b and c follow it, "none" because it is unknown, and the second b as a
    // duplicate.
    expect([graph.getFrontierOf(["a", "c", "b", "none", "b"]), ...walker.slice(["d"]).map(idsOf)]).toEqual([
      ["c", "b"],
      "abd",
      "cef",
    ]);
    expect([walker.cmpOpIds("a", "f"), walker.cmpOpIds("f", "a"), walker.cmpOpIds("d", "f")]).toEqual([1, -1, 0]);

    const orderOf = walker.getCachedOrdering((first, second) => (first > second ? -1 : 1));
    const known = orderOf();
    // Siblings are sorted in reverse, so c comes before b. e must still wait for b, as it follows
    // both. The identical map shows that nothing was recalculated while the frontier stayed the
    // same.
    expect([[...known.keys()].join(""), orderOf() === known]).toEqual(["acfbed", true]);
    graph.sync(event("g", "f"));
    expect([...orderOf().keys()].join("")).toBe("acfgbed");
    graph.push(event("x", "y"));
    walker.clear();
    expect([graph.events, graph.pendingEvents, graph.currentFrontier]).toEqual([[], [], []]);
  });

  it("finds which events follow each other among many branches", () => {
    const { graph } = openWalker();
    const known = new Map<string, Set<string>>();
    let seed = 7;
    // A fixed seed makes each run build the same graph. The products stay below 2^53, so the
    // arithmetic is exact. Results range from 0 to `limit - 1`.
    const below = (limit: number) => (seed = (seed * 48271) % 2147483647) % limit;
    for (let index = 0; index < 200; index++) {
      // Up to three parents: two from anywhere earlier and one from the last five events. The set
      // drops duplicates, but one parent may still precede another.
      const frontier = index
        ? [...new Set([below(index), below(index), index - 1 - below(Math.min(index, 5))])].map(String)
        : [];
      const before = new Set(frontier.flatMap((id) => [...known.get(id)!]));
      // `add` returns the set itself, so each event counts as its own predecessor, and
      // `isReachable` must agree.
      known.set(`${index}`, before.add(`${index}`));
      graph.sync(event(`${index}`, ...frontier));
    }
    for (const [id, before] of known) {
      expect([...known.keys()].filter((other) => graph.isReachable(other, id))).toEqual(
        [...known.keys()].filter((other) => before.has(other)),
      );
    }
    const kept = graph.after(["50", "60"]).map(({ id }) => id);
    // Because of that, 50 and 60 themselves are left out as well.
    expect(kept).toEqual([...known.keys()].filter((id) => !known.get("50")!.has(id) && !known.get("60")!.has(id)));
  });
});
