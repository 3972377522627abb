/*
 * Checks that generated order keys fall strictly between their neighbours and that comparing them
 * agrees with comparing their expanded forms. Fixed examples cover single steps, and a long series
 * of insertions covers their combination.
 */
import { expect, it } from "vitest";
import { compareRleKeys } from "./compareRleKeys.ts";
import { generateRleKeyBetween } from "./generateRleKeyBetween.ts";
import { RLEIndexer } from "./RLEIndexer.ts";

it.each([
  ["A", "z", "]"],
  ["A", "B", "A]"],
  ["B", "B2", "BA]"],
  ["CA", "CE", "C2"],
  ["AB", "BA", "AB]"],
  ["yx", "z", "y2"],
])("generates a key between %s and %s", (x, y, key) => {
  // For "CA" and "CE", the shared C is copied, then the middle of A (65) and E (69) is C (67), so
  // the run becomes "C2".
  expect(generateRleKeyBetween(x, y)).toBe(key);
});

it.each([
  ["A2", "AB", -1],
  ["A3", "A2A", 0],
  ["y2", "yx", 1],
  ["A", "A]", -1],
  ["B", "A9", 1],
  ["A10", "A9", 1],
  ["A12B", "A2Z", -1],
  ["A2B", "A2", 1],
])("compares %s with %s", (x, y, result) => {
  expect(compareRleKeys(x, y)).toBe(result);
  // Adding 0 turns -0 into 0, which `toBe` tells apart.
  expect(compareRleKeys(y, x)).toBe(-result + 0);
});

it("sorts generated keys like their expanded forms after any insertions", () => {
  const expand = (key: string) =>
    key.replace(/(\D)(\d+)/g, (_, letter: string, count: string) => letter.repeat(+count));
  const keys = ["A", "z"];
  let seed = 5;
  for (let i = 0; i < 2000; i++) {
    // The fixed seed repeats the same insertions in each run, and the product stays small enough
    // to be an exact integer.
    seed = (seed * 48271) % 0x7fffffff;
    // Half of the insertions are at a few positions, so that long runs occur.
    const index = 1 + (seed % 2 ? seed % (keys.length - 1) : (seed % 3) * (Math.floor(keys.length / 3) - 1));
    keys.splice(index, 0, generateRleKeyBetween(keys[index - 1]!, keys[index]!));
  }
  const expanded = keys.map(expand);
  // `<` compares character codes and puts a prefix first, the order that `compareRleKeys` must
  // reproduce without expanding.
  expect(expanded).toEqual(expanded.toSorted((a, b) => (a < b ? -1 : 1)));
  expect(new Set(keys).size).toBe(keys.length);
  for (let i = 0; i < keys.length; i++) {
    const other = (i * 31) % keys.length;
    // The list is in order, so the positions alone give the expected sign.
    expect(compareRleKeys(keys[i]!, keys[other]!)).toBe(Math.sign(i - other));
  }
});

it("keeps the keys of 3,000 insertions at one end short", () => {
  const longest = { start: 0, end: 0 };
  let start = "z";
  let end = "A";
  for (let i = 0; i < 3000; i++) {
    // Five insertions pass before the run of A grows by one, so 3,000 end at "A599B", five
    // characters.
    start = generateRleKeyBetween("A", start);
    end = generateRleKeyBetween(end, "z");
    longest.start = Math.max(longest.start, start.length);
    longest.end = Math.max(longest.end, end.length);
  }
  expect(longest).toEqual({ start: 5, end: 5 });
});

it("returns each bound once, for the sentinels", () => {
  const indexer = new RLEIndexer({ withBounds: true, scoped: true });
  // "x" without a right neighbour yields the right bound; with both neighbours given, a key
  // between them is generated.
  expect([indexer.generate(), indexer.generate("x"), indexer.generate("A", "z")]).toEqual(["A", "z", "]"]);
  expect(() => indexer.generate()).toThrow("leftBound already issued");
  expect(() => indexer.generate("x")).toThrow("rightBound already issued");
  expect(new RLEIndexer().generate()).toBe("]");
});
