/*
 * Exercises the helpers that inspect, match and walk values of unknown shape, along with `find`.
 * Handlers that must not run share one mock, which is checked once after all matches. The walk
 * changes its input in place, so both the visited paths and the resulting tree are compared.
 */
import { expect, it, vi } from "vitest";
import { find } from "../containers/find.ts";
import { hasDefinedProperty, hasProperty } from "./hasProperty.ts";
import { isPlainObject } from "./isPlainObject.ts";
import { match } from "./match.ts";
import { walkStrings } from "./walkStrings.ts";

it("distinguishes plain objects from other objects", () => {
  class Node {}
  // An own `constructor` member makes no difference, because the check looks only at the prototype
  // chain.
  expect([{}, Object.create(null), { constructor: 1 }].every(isPlainObject)).toBe(true);
  expect([[], new Node(), new Map(), new Date(), null, "", () => {}].some(isPlainObject)).toBe(false);
});

it("checks members of any value", () => {
  expect([{ a: null }, { b: 1 }, null, "a"].map((value) => hasProperty(value, "a"))).toEqual([
    true,
    false,
    false,
    false,
  ]);
  expect([hasDefinedProperty({ a: null }, "a"), hasDefinedProperty({ a: 0 }, "a")]).toEqual([false, true]);
});

it("finds an element unless the search is stopped before", () => {
  expect(find(new Set([1, 2, 3]), (value) => value > 1)).toBe(2);
  // The third argument ends the search at index 1, before the value 2 there can be found.
  expect(
    find(
      [1, 2, 3],
      (value) => value > 1,
      (_, index) => index === 1,
    ),
  ).toBeUndefined();
});

it("takes the first case that applies", () => {
  const never = vi.fn();
  expect(
    match(5)
      .case(4, never)
      .case(5, (value) => value * 2)
      .case(5, never)
      .otherwise(never).result,
  ).toBe(10);
  const error: unknown = new RangeError("x");
  expect(
    match(error)
      .case(TypeError, never)
      .case(Error, ({ message }) => message).result,
  ).toBe("x");
  // An arrow function has no `prototype`, so it is called as a test, not used as a class.
  expect(match("a").case((text) => text === "b", never).result).toBeNull();
  expect(
    match("a")
      .case("b", never)
      .otherwise((text) => `${text}!`).result,
  ).toBe("a!");
  expect(never).not.toHaveBeenCalled();
});

it("visits and replaces strings in nested objects", () => {
  const tree: Record<string, unknown> = { a: "x", list: ["y", { b: "z" }], skipped: "no", n: 1 };
  // The cycle ends because the tree is already recorded with an unlimited depth when it is reached
  // again.
  tree.itself = tree;
  const paths: string[] = [];
  const visit = (text: string, replace: (text: string) => void, path: readonly string[]) => {
    paths.push(path.join("."));
    replace(text.toUpperCase());
    return text !== "stop";
  };
  expect(walkStrings(tree, visit, { skip: new Set(["skipped"]) })).toBe(true);
  expect(paths).toEqual(["a", "list.0", "list.1.b"]);
  expect(tree).toMatchObject({ a: "X", list: ["Y", { b: "Z" }], skipped: "no" });

  // `visit` holds on to this array, so it is emptied, not replaced.
  paths.length = 0;
  // Depth 1 covers only the outer array: "deep" at index 1 is passed over, and "stop" at index 2
  // ends the walk before "after".
  expect(walkStrings(["a", ["deep"], "stop", "after"], visit, { depth: 1 })).toBe(false);
  expect(paths).toEqual(["0", "2"]);
});
