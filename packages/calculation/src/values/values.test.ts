/*
 * Checks comparison, wildcard patterns and the two search classes. The locale is shared by all
 * tests, so those that change it set it back to "ru" at the end.
 */
import { setLocale } from "@zorvy/i18n";
import { expect, it } from "vitest";
import { ArrayValue } from "./ArrayValue.ts";
import { compareValues } from "./compareValues.ts";
import { NumberOrder } from "./NumberOrder.ts";
import type { Scalar } from "./Value.ts";
import { ValueIndex } from "./ValueIndex.ts";
import { wildcardRegExp } from "./wildcards.ts";

it.each<[Scalar, Scalar, number]>([
  [0.1 + 0.2, 0.3, 0],
  [1, 1.00000000000001, -1],
  [1e300, "1", -1],
  ["zebra", false, -1],
  ["ЁЛКА", "ёлка", 0],
  ["ель", "ёлка", 1],
  ["ж", "ё", 1],
  [null, 0, 0],
  [null, "", 0],
  [null, "a", -1],
  [null, true, -1],
  [null, null, 0],
])("%s and %s are compared correctly", (first, second, order) => {
  expect(compareValues(first, second)).toBe(order);
  // `toBe` distinguishes 0 from -0, so the order is subtracted from 0 instead of negated.
  expect(compareValues(second, first)).toBe(0 - order);
});

it("strings are in Kazakh order if that is the user's language", () => {
  setLocale("kk");
  expect([compareValues("Іле", "ыдыс"), compareValues("Үй", "ұлт"), compareValues("a", "я")]).toEqual([1, 1, -1]);
  setLocale("ru");
  expect(compareValues("Іле", "ыдыс")).toBe(-1);
});

// The long text of "a" would take far too long with a backtracking pattern. In "*ab*b", the last
// "b" can't reuse the one that "ab" has matched.
it.each([
  ["a*c", "xabc", false],
  ["?b*", "ABC", true],
  ["~*~?~~", "*?~", true],
  ["a.c", "abc", false],
  ["*a*a*a*a*a*a*b", "a".repeat(30_000), false],
  ["*ab*b", "ab", false],
  ["*", "line\nline", true],
])("the pattern %s matches the right strings", (pattern, text, isMatch) => {
  expect(wildcardRegExp(pattern).test(text)).toBe(isMatch);
});

it("the nearest numbers are found in sorted and unsorted cells", () => {
  const order = new NumberOrder(new ArrayValue(1, 5, [5, "6", 1, 5, 9]));
  // Each round searches three times, and only the first four searches read the cells directly. The
  // numbers are therefore sorted during the second round, and later rounds must give the same
  // results.
  for (let search = 0; search < 6; search++) {
    const found = [order.nearest(5, -1), order.nearest(5.5, 1), order.nearest(1, -1)];
    expect(found).toEqual([1, 9, undefined]);
  }
});

it("a value is found at the same positions with and without an index", () => {
  const index = new ValueIndex(new ArrayValue(3, 2, [0.3, "Да", true, "да", 1, 0.1 + 0.2]));
  // The first round makes four searches without an index, and the second builds it.
  for (let search = 0; search < 6; search++) {
    expect([index.first("ДА"), index.first("1"), index.all(0.3), index.all(true)]).toEqual([1, -1, [0, 5], [2]]);
  }
  // Turkish keeps dotted and dotless "i" apart, so "KIR" equals "kır" but not "kir".
  setLocale("tr");
  const words = new ValueIndex(new ArrayValue(4, 1, ["kir", "kır", "KIR", "KİR"]));
  for (let search = 0; search < 6; search++) {
    expect([words.first("kır"), words.all("KIR"), words.all("kir")]).toEqual([1, [1, 2], [0, 3]]);
  }
  setLocale("ru");
});
