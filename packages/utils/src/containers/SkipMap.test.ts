/*
 * Checks that order and lookup follow different rules: by default keys are sorted as strings,
 * while `get` and `has` need the key itself.
 */
import { expect, it } from "vitest";
import { SkipMap } from "./SkipMap.ts";

it("iterates in the order of its keys", () => {
  const map = new SkipMap<number | string, string>();
  map.set(2, "two").set(10, "ten").set(1, "one");
  expect([...map]).toEqual([
    [1, "one"],
    [10, "ten"],
    [2, "two"],
  ]);
  expect([...map.values()]).toEqual(["one", "ten", "two"]);

  // "2" compares as equal to 2, so it takes over that node and the entry under 2 is dropped.
  map.set("2", "zwei").set(10, "zehn");
  expect([...map.keys()]).toEqual([1, 10, "2"]);
  expect([map.get(2), map.get("2"), map.get(10), map.size]).toEqual([undefined, "zwei", "zehn", 3]);
  expect([map.delete(2), map.delete(2), map.has("2"), map.size]).toEqual([true, false, false, 2]);
});
