/*
 * Checks which parameters are shown for an argument index, written as one line with `*` before the
 * active one.
 */
import { loadFunctionHelp } from "@zorvy/formulas";
import { expect, it } from "vitest";
import { visibleParameters } from "./visibleParameters.ts";

// `SUMIFS` repeats in pairs after `sum_range`, so index 5 gives turn floor((5 - 1) / 2) = 2, which
// starts with `range3`.
it.each([
  ["SUM", 0, "*number1 [number2] …"],
  ["SUM", 1, "number1 *[number2] [number3] …"],
  ["SUM", 3, "number1 … *[number4] [number5] …"],
  ["SUMIFS", 0, "*sum_range range1 criterion1 …"],
  ["SUMIFS", 2, "sum_range range1 *criterion1 …"],
  ["SUMIFS", 5, "sum_range … *[range3] [criterion3] …"],
  ["ROUND", 1, "number *digits"],
  ["ROUND", 2, "number digits"],
])("%s shows at argument %i the parameters %s", async (name, index, expected) => {
  const { getFunctionHelp } = await loadFunctionHelp();
  const shown = visibleParameters(getFunctionHelp(name, "en")!.params, index);
  expect(shown.map(({ name, isActive }) => (isActive ? "*" : "") + name).join(" ")).toBe(expected);
});
