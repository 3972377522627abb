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
])("%j finds %j", (query, found) => {
  expect(fuzzyFilter(names, { selector })(query)).toEqual(found);
});

test("what has a slip comes after what hasn't, and once", () => {
  const find = fuzzyFilter(["Квадрат", "Квадарт", "Круг"], { selector, typoSearch: true });
  expect(find("квадарт")).toEqual(["Квадарт", "Квадрат"]);
});

test("tie-breakers order only equal scores, and an empty query has an order of its own", () => {
  const items = ["b sans", "sans bb", "sans b", "sans a"];
  const find = fuzzyFilter(items, {
    selector,
    tiebreakers: [(a, b) => a.item.length - b.item.length, (a, b) => a.item.localeCompare(b.item)],
    emptySort: (a, b) => b.localeCompare(a),
  });
  expect(find("sans")).toEqual(["sans a", "sans b", "sans bb", "b sans"]);
  expect(find(" ")).toEqual(["sans bb", "sans b", "sans a", "b sans"]);
  expect(items[0]).toBe("b sans");
});
