import { CellKind, memoizeByObject, type PartNode, type WorksheetNode } from "@zorvy/workbook";
import { breakpointValue } from "./breakpoints.ts";
import type { CellIcon } from "./CellCondition.ts";
import { type FormatRule, ruleIndexOf } from "./ruleIndexOf.ts";
import { sortedNumbersInRule } from "./sortedNumbersInRule.ts";

type IconSetNode = PartNode<"s:CT_IconSet"> | PartNode<"x14:CT_IconSet">;
type Bound = PartNode<"s:CT_Cfvo"> | PartNode<"x14:CT_Cfvo">;
type IconFinder = (row: number, col: number) => CellIcon | undefined;

/** Returns a function that finds the icons of conditional formats next to numbers, without evaluating formulas. */
export const iconFinder = memoizeByObject((worksheet: WorksheetNode): IconFinder => {
  const known = new Map<FormatRule, (value: number) => CellIcon | undefined>();
  return (row, col) => {
    const { sheetData } = worksheet;
    if (sheetData.kindAt(row, col) !== CellKind.Number) return undefined;
    const rules = ruleIndexOf(worksheet).search([row, col, row, col]);
    const rule = rules
      .filter(({ rule }) => rule.iconSet)
      .sort((a, b) => (a.rule.priority ?? 0) - (b.rule.priority ?? 0))[0];
    if (!rule) return undefined;
    if (!known.has(rule))
      known.set(rule, iconOfValue(rule.rule.iconSet!, sortedNumbersInRule(worksheet, rule), writtenNumber));
    return known.get(rule)!(sheetData.numberAt(row, col));
  };
});

/** Returns a function that finds the icon for a number. `numberOf` returns the value of a bound. */
export function iconOfValue(
  set: IconSetNode,
  numbers: ArrayLike<number>,
  numberOf: (bound: Bound) => number,
): (value: number) => CellIcon | undefined {
  const { iconSet = "3TrafficLights1", reverse, cfvo } = set;
  const icons = "cfIcon" in set && set.custom ? set.cfIcon : undefined;
  // The first icon applies to all numbers below the second bound.
  const bounds = cfvo
    .slice(1)
    .map((bound) => ({ least: breakpointValue(bound.type, numberOf(bound), numbers), isIn: bound.gte ?? true }));
  return (value) => {
    const above = bounds.findLastIndex(({ least, isIn }) => value > least || (isIn && value === least)) + 1;
    const at = reverse ? bounds.length - above : above;
    const { iconSet: own = iconSet, iconId = at } = icons?.[at] ?? {};
    return own === "NoIcons" ? undefined : { iconSet: own, iconId };
  };
}

/** Returns the number of a bound that isn't a formula. For a formula returns `NaN`, which no value reaches. */
function writtenNumber(bound: Bound): number {
  return Number("val" in bound ? bound.val : "f" in bound ? bound.f?.v_ : undefined);
}
