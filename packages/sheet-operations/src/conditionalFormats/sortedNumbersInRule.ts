import type { WorksheetNode } from "@zorvy/workbook";
import { cachePerRule } from "./cachePerRule.ts";
import type { FormatRule } from "./ruleIndexOf.ts";

/** Returns the sorted numbers in the cells of a conditional format. */
export function sortedNumbersInRule({ sheetData }: WorksheetNode, rule: FormatRule): Float64Array {
  return cachePerRule(rule, sheetData, () => sheetData.numbersIn(rule.ranges).sort());
}
