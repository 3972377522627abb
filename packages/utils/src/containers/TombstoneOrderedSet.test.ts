/*
 * Checks how live members and tombstones share one order. Strings show where new members land
 * around tombstones and where iteration can start. Objects with an `id` separate lookup by
 * identity from lookup by comparison.
 */
import { expect, it } from "vitest";
import { TombstoneOrderedSet } from "./TombstoneOrderedSet.ts";

/** Lists the members in order, with tombstones in brackets. */
const show = <T>(set: TombstoneOrderedSet<T>) =>
  [...set].map((value) => (set.get(value)!.isTomb ? `[${value}]` : `${value}`)).join(" ");

it("keeps tombstones at the positions of the removed members", () => {
  const last = TombstoneOrderedSet.from(["A", "C"]);
  expect([last.makeTomb("C"), last.makeTomb("C"), last.makeTomb("X")]).toEqual([true, false, false]);
  // B is placed before the next live member; as C is a tombstone, there is none, and B goes to the
  // end.
  last.add("B");
  expect(show(last)).toBe("A [C] B");
  expect(last.add("C").isTomb).toBe(true);

  const first = TombstoneOrderedSet.from(["A", "C"]);
  first.makeTomb("A");
  first.add("B");
  expect(show(first)).toBe("[A] B C");
  expect(show(TombstoneOrderedSet.clone(first))).toBe("[A] B C");
  expect([first.delete("A"), first.delete("A"), show(first)]).toEqual([true, false, "B C"]);
  expect([first.shift(), first.pop(), first.pop()]).toEqual(["B", "C", undefined]);
});

it("iterates from a live member over tombstones", () => {
  const set = new TombstoneOrderedSet<string>();
  set.addTomb("T");
  set.push("X");
  expect([show(set), set.size(), set.first()]).toEqual(["[T] X", 2, "T"]);
  expect([...set.iterateNext("X")]).toEqual(["X"]);
  expect([...set.iteratePrev("X")]).toEqual(["X", "T"]);
  set.makeTomb("X");
  // Only a live member can start this iteration, and none is left, although two tombstones remain.
  expect([...set.iterateNext("A")]).toEqual([]);
});

it("contains one live member for each key", () => {
  const set = TombstoneOrderedSet.from([{ id: 1 }, { id: 2 }], (a, b) => a.id - b.id);
  const old = set.first()!;
  const other = { id: 1 };
  expect(set.add(other)).toBe(set.get(other));
  expect([set.has(old), set.first(), set.size()]).toEqual([false, other, 2]);
  // `old` is no longer a known value, so the deletion falls back to comparison and removes
  // `other`.
  expect(set.delete(old)).toBe(true);
  expect(set.size()).toBe(1);
});
