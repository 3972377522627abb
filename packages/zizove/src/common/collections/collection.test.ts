/*
 * Runs collections over a real `Map`, so that what the proxy shows can be compared with what the
 * storage holds. The first test passes no `set`, which makes the collection read-only; the second
 * passes `set` and `remove`.
 */
import { expect, it } from "vitest";
import { type CollectionAdapter, collection, isCollection, isWritableCollection } from "./collection.ts";

function storage(more: Partial<CollectionAdapter<number>> = {}) {
  // `b` comes before `a`, so entries sorted by key would fail the order checks.
  const map = new Map([
    ["b", 2],
    ["a", 1],
  ]);
  const entries = collection<number>({
    get: (key) => map.get(key),
    has: (key) => map.has(key),
    entries: () => map,
    ...more,
  });
  return { map, entries };
}

it("shows what its storage holds now, in the storage's order", () => {
  const { map, entries } = storage();
  map.set("c", 3);
  expect([entries.c, entries.d, "a" in entries, "d" in entries, [...entries]]).toEqual([
    3,
    undefined,
    true,
    false,
    [2, 1, 3],
  ]);
  expect([...collection.entries(entries)].map(([key]) => key)).toEqual(["b", "a", "c"]);
  expect([isCollection(entries), isWritableCollection(entries), isCollection({}), isCollection(null)]).toEqual([
    true,
    false,
    false,
    false,
  ]);
  expect(() => {
    entries.a = 5;
  }).toThrow("Unexpected assign for proxy collection");
});

it("writes through, and clears every entry", () => {
  const { map, entries } = storage({
    set: (key, value) => map.set(key, value!),
    remove: (key) => map.delete(key),
  });
  entries.a = 5;
  // Goes to `remove`, so `b` leaves the map instead of staying with the value `undefined`.
  entries.b = undefined;
  expect([...map]).toEqual([["a", 5]]);
  entries.z = 6;
  collection.clear(entries);
  expect(map.size).toBe(0);
});
