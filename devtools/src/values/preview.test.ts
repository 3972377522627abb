/*
 * Compares both kinds of preview over one table of cases, each with a value, its line and its
 * tree. A separate test covers lists above the tree's limit.
 */
import { expect, test } from "vitest";
import { previewInline, previewTree } from "./preview.ts";

/**
 * The name has more than three letters, so the line preview keeps it as a prefix.
 */
class Store {
  size = 1;
}

const circle: unknown[] = [1];
circle.push(circle);
/**
 * Used twice side by side, it isn't reported as circular, because only ancestors count.
 */
const twice = { a: 1 };

test("previews of any value are returned as a line and as a tree", () => {
  const cases: [value: unknown, line: string, tree: unknown][] = [
    [undefined, "undefined", "<undefined>"],
    ["a\n", '"a\\n"', "a\n"],
    ["x".repeat(200), `"${"x".repeat(120)}…"`, `${"x".repeat(120)}…`],
    [10n, "10", "10n"],
    [Symbol("s"), "Symbol(s)", "Symbol(s)"],
    [
      (
        () => () =>
          1
      )(),
      "ƒ anonymous()",
      "ƒ anonymous()",
    ],
    [[1, 2, 3, 4, 5, 6, 7], "[1, 2, 3, 4, 5, …(2)]", [1, 2, 3, 4, 5, 6, 7]],
    [circle, "[1, [Circular]]", [1, "[Circular]"]],
    [[twice, twice], "[{…}, {…}]", [{ a: 1 }, { a: 1 }]],
    [new Store(), "Store {size: 1}", { size: 1 }],
    [
      { a: 1, b: 2, c: 3, d: 4, e: 5, f: 6 },
      "{a: 1, b: 2, c: 3, d: 4, e: 5, …}",
      { a: 1, b: 2, c: 3, d: 4, e: 5, f: 6 },
    ],
    [new Map([[1, new Set([2])]]), "Map(1)", { 1: [2] }],
    [{ a: { b: { c: { d: 1 } } } }, "{a: {…}}", { a: { b: { c: "{…}" } } }],
  ];
  // The line uses the default depth of 1, so nested objects collapse at once. The tree gets 3, so
  // in the last case `a` and `b` are expanded and `c` is reached at depth 0.
  expect(cases.map(([value]) => previewInline(value))).toEqual(cases.map(([, line]) => line));
  expect(cases.map(([value]) => previewTree(value, 3))).toEqual(cases.map(([, , tree]) => tree));
});

test("a long list is shortened in a tree", () => {
  // 150 entries minus the limit of 100 leave 50, counted in one extra entry at the end.
  expect((previewTree(Array(150).fill(0), 1) as unknown[]).at(-1)).toBe("…(50 more)");
  expect(previewTree(new Map(Array.from({ length: 101 }, (_, key) => [key, 0])), 1)).toHaveProperty("…", "(1 more)");
});
