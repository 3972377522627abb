/*
 * Checks the collections by counting how often an `autorun` that reads one of them repeats after a
 * change. The first group adds an element to each kind of collection and expects one repeat from
 * every way of reading it. The other tests cover what must stay silent: changes to other keys, and
 * changes without effect.
 */
import { describe, expect, it } from "vitest";
import { autorun } from "../state/reactions.ts";
import { AtomMap } from "./AtomMap.ts";
import { AtomSet } from "./AtomSet.ts";
import { GranularObservableMap } from "./GranularObservableMap.ts";
import { GranularObservableSkipMap } from "./GranularObservableSkipMap.ts";
import { ObservableList } from "./ObservableList.ts";
import { ObservableMappedList } from "./ObservableMappedList.ts";
import { ObservableSkipMap } from "./ObservableSkipMap.ts";

/** Returns how often a reader of the collection runs again because of a change. */
function runsAfter(read: () => unknown, change: () => unknown): number {
  // Starts at -1 because `autorun` calls its function once right away, which brings the count to
  // 0. Only the repeats caused by `change` are left in the result.
  let runs = -1;
  const stop = autorun(() => {
    read();
    runs++;
  });
  change();
  stop();
  return runs;
}

/**
 * The key "b" is absent when these first run, so `has` and `get` must also track a key that
 * doesn't exist yet.
 */
const mapReads: ((map: Map<string, number> | ObservableSkipMap<string, number>) => unknown)[] = [
  (map) => map.has("b"),
  (map) => map.get("b"),
  (map) => map.size,
  (map) => [...map],
  (map) => [...map.keys()],
  (map) => [...map.values()],
  (map) => [...map.entries()],
  (map) => map.forEach(() => {}),
];

describe("an observable collection notifies every kind of reader", () => {
  it.each([
    ["AtomMap", () => new AtomMap([["a", 1]])],
    ["GranularObservableMap", () => new GranularObservableMap([["a", 1]])],
    ["ObservableSkipMap", () => new ObservableSkipMap<string, number>().set("a", 1)],
    ["GranularObservableSkipMap", () => new GranularObservableSkipMap<string, number>().set("a", 1)],
  ])("of a key that is added to a %s", (_name, make) => {
    for (const read of mapReads) {
      // Made anew for each read: in a reused map, "b" would already exist and setting it would no
      // longer add a key.
      const map = make();
      // The source text of the read is compared along with the count, so that a failure shows
      // which reader was missed.
      expect([
        runsAfter(
          () => read(map as Map<string, number>),
          () => map.set("b", 2),
        ),
        `${read}`,
      ]).toEqual([1, `${read}`]);
    }
  });

  it("of a value that is added to an AtomSet", () => {
    const reads: ((set: AtomSet<string>) => unknown)[] = [
      (set) => set.has("b"),
      (set) => set.size,
      (set) => [...set],
      (set) => [...set.entries()],
      (set) => set.forEach(() => {}),
      (set) => set.observe(),
    ];
    for (const read of reads) {
      const set = new AtomSet(["a"]);
      expect([
        runsAfter(
          () => read(set),
          () => set.add("b"),
        ),
        `${read}`,
      ]).toEqual([1, `${read}`]);
    }
  });

  it.each([
    ["ObservableList", () => new ObservableList<string>()],
    ["ObservableMappedList", () => new ObservableMappedList<string>()],
  ])("of a value that is added to an %s", (_name, make) => {
    const reads: ((list: ObservableList<string> | ObservableMappedList<string>) => unknown)[] = [
      (list) => list.first(),
      (list) => list.lastNode(),
      (list) => list.find((value) => value === "b"),
      (list) => list.at(1),
      (list) => list.size,
      (list) => [...list],
      (list) => [...list.reversed],
      (list) => "has" in list && list.has("b"),
    ];
    // The `has` read must stay last, because `slice` removes it for lists without that method.
    // There it would return false without reading the list, and so never run again.
    for (const read of make() instanceof ObservableMappedList ? reads : reads.slice(0, -1)) {
      const list = make().push("a");
      expect([
        runsAfter(
          () => read(list),
          () => list.push("b"),
        ),
        `${read}`,
      ]).toEqual([1, `${read}`]);
    }
  });
});

it("a map with granular signals notifies only the readers of the changed keys", () => {
  const map = new GranularObservableSkipMap<string, number>();
  for (const key of ["b", "a"]) map.set(key, 1);
  // The cases share one map and run in order, so each starts from what the previous ones left: "a"
  // goes from 1 to 2 to 3 and is then deleted, and the `clear` in the seventh case leaves an empty
  // map for the last.
  const results = [
    runsAfter(
      () => map.get("a"),
      () => map.set("b", 2),
    ),
    runsAfter(
      () => map.get("a"),
      () => map.set("a", 1),
    ),
    runsAfter(
      () => map.get("a"),
      () => map.set("a", 2),
    ),
    runsAfter(
      () => map.has("a"),
      () => map.set("a", 3),
    ),
    runsAfter(
      () => map.has("a"),
      () => map.delete("a"),
    ),
    runsAfter(
      () => [...map.keys()],
      () => map.set("b", 3),
    ),
    runsAfter(
      () => [map.get("b"), map.size],
      () => map.clear(),
    ),
    runsAfter(
      () => map.size,
      () => [map.clear(), map.delete("b")],
    ),
  ];
  // Setting "a" to 1 again gives 0, and to 2 gives 1. A reader of `has` ignores the new value 3
  // but notices the deletion. Clearing changes both signals that the seventh reader uses, yet runs
  // it only once.
  expect(results).toEqual([0, 0, 1, 0, 1, 0, 1, 0]);
});

it("collections ignore changes without effect, except in an AtomMap, whose values may have changed inside", () => {
  const set = new AtomSet(["a"]);
  const map = new AtomMap([["a", 1]]);
  const results = [
    runsAfter(
      () => set.size,
      () => [set.add("a"), set.delete("b")],
    ),
    runsAfter(
      () => map.size,
      () => map.delete("b"),
    ),
    runsAfter(
      () => map.size,
      () => map.set("a", 1),
    ),
  ];
  // Adding a present value and deleting absent ones give 0; setting "a" to the same 1 in the map
  // still gives 1.
  expect(results).toEqual([0, 0, 1]);
});
