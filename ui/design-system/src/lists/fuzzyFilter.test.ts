/*
 * Checks which items a query finds and in what order. Each test builds a finder from a fixed list
 * and compares whole arrays, so a wrong order fails as well.
 */
import { expect, test } from "vitest";
import { fuzzyFilter } from "./fuzzyFilter.ts";

const selector = (text: string) => text;
const names = ["PT Serif", "Serif Narrow", "Serif", "Misery if", "Чёрный квадрат", "Quadrat", "İstanbul", "C++ (2)"];

test.each([
  ["serif", ["Serif", "Serif Narrow", "PT Serif"]],
  [" srf nar ", ["Serif Narrow"]],
  ["черн", ["Чёрный квадрат"]],
  ["КВАД", ["Чёрный квадрат"]],
  ["ist", ["İstanbul"]],
  ["c++ (", ["C++ (2)"]],
  ["(*", []],
  ["квадарт", []],
])("the query %j finds %j", (query, found) => {
  expect(fuzzyFilter(names, { selector })(query)).toEqual(found);
});

test("matches with a typo come after exact ones, without duplicates", () => {
  const find = fuzzyFilter(["Квадрат", "Квадарт", "Круг"], { selector, typoSearch: true });
  // "Квадарт" matches in both searches but keeps only its place among the exact matches.
  expect(find("квадарт")).toEqual(["Квадарт", "Квадрат"]);
});

test("tiebreakers only sort matches with equal scores, and an empty query has a separate order", () => {
  const items = ["b sans", "sans bb", "sans b", "sans a"];
  const find = fuzzyFilter(items, {
    selector,
    tiebreakers: [(a, b) => a.item.length - b.item.length, (a, b) => a.item.localeCompare(b.item)],
    emptySort: (a, b) => b.localeCompare(a),
  });
  // "b sans" scores 2 and the others 4, so its length of 6, equal to that of "sans a", doesn't
  // matter.
  expect(find("sans")).toEqual(["sans a", "sans b", "sans bb", "b sans"]);
  expect(find(" ")).toEqual(["sans bb", "sans b", "sans a", "b sans"]);
  expect(items[0]).toBe("b sans");
});
