import { expect, it } from "vitest";
import { modelHasher } from "./ModelHasher.ts";
import { stringNaturalCompare, valueHash } from "./valueHash.ts";

/**
 * Wraps each composite in angle brackets instead of digesting it, so the expected strings show the
 * nesting.
 */
const text = (value: unknown) => valueHash((composite) => `<${composite}>`, value);

it("returns the same text for equal values", () => {
  const twice = { x: 1 };
  // A `null` entry keeps its empty place in an array, but a `null` member is left out of a record.
  expect(text({ b: "x", a: [1, null], __m: 1, c: null })).toBe('<{a:<[1.00000000,,]>,b:"x",}>');
  // `seen` keeps every object visited, so the second reference to `twice` gives CIRCULAR even
  // without a cycle.
  expect(text({ 10: true, 2: -0.5, a: twice, b: twice })).toBe(
    "<{2:-0.50000000,10:true,a:<{x:1.00000000,}>,b:<CIRCULAR>,}>",
  );
  // `toFixed` switches to exponent notation from 1e21 on.
  expect([text("a"), text(undefined), text(1e21)]).toEqual(['"a"', "", "1e+21"]);
  expect(() => text({ a: () => 1 })).toThrow("Unsupported value type for hashing");
});

it("sorts keys in the same order whatever their initial order is", () => {
  const sorted = ["", "1e1", "2", "10", "10.0", "Infinity", "1a", "B", "_id", "a", "a10", "a9"];
  // An empty key counts as 0; "10", "10.0" and "1e1" are all 10, so their characters decide.
  expect([...sorted].sort(stringNaturalCompare)).toEqual(["", "2", "10", "10.0", "1e1", ...sorted.slice(5)]);
  expect([...sorted].reverse().sort(stringNaturalCompare)).toEqual([...sorted].sort(stringNaturalCompare));
});

it("computes digests with the hash function that is loaded on first use", async () => {
  await modelHasher.waitInitialized();
  // The standard XXH128 digest of an empty string.
  expect(modelHasher.hasher("")).toBe("99aa06d3014798d86001c324468d497f");
  expect(modelHasher.hash({ a: 1 })).toMatch(/^[0-9a-f]{32}$/);
});
