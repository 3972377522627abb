import { shiftRuleFormula } from "@zorvy/formulas";
import { type CellPath, limitRangeToGrid } from "@zorvy/ranges";
import type { FormatRule } from "./ruleIndexOf.ts";

/** What a rule compares cells with. An error and nothing are null. */
export type RuleValue = number | string | boolean | null;

/** Returns what a formula without its "=" gives as it reads from a cell. An error gives null. */
export type RuleEvaluator = (formula: string, cell: CellPath) => RuleValue;

/** Formulas are written for the first cell of the ranges. */
export function formulaReader(sheet: number, { ranges }: FormatRule, evaluate: RuleEvaluator) {
  const boxes = ranges.map(limitRangeToGrid);
  const anchor = [Math.min(...boxes.map(([top]) => top)), Math.min(...boxes.map(([, left]) => left))] as const;
  return (formula: string, row: number, col: number): RuleValue => {
    const number = Number(formula);
    if (formula.trim() && !Number.isNaN(number)) return number;
    const text = /^"((?:[^"]|"")*)"$/.exec(formula)?.[1];
    if (text !== undefined) return text.replaceAll('""', '"');
    return evaluate(shiftRuleFormula(formula, anchor, [row, col]), [sheet, row, col]);
  };
}
