import type { WorksheetNode } from "@zorvy/workbook";
import { ofAllCells } from "./ofAllCells.ts";
import type { FormatRule } from "./ruleIndexOf.ts";

/** Returns the sorted numbers in the cells of a conditional format. */
export function numbersOf({ sheetData }: WorksheetNode, rule: FormatRule): Float64Array {
  return ofAllCells(rule, sheetData, () => sheetData.numbersIn(rule.ranges).sort());
}
