import { shiftRuleFormula } from "@zorvy/formulas";
import { type CellPath, limitRangeToGrid } from "@zorvy/ranges";
import type { FormatRule } from "./ruleIndexOf.ts";

/** A value that a rule compares cells with. `null` for an error or an empty value. */
export type RuleValue = number | string | boolean | null;

/** Evaluates a formula without its "=", relative to a cell. Returns `null` for an error. */
export type RuleEvaluator = (formula: string, cell: CellPath) => RuleValue;

/**
 * Returns a function that evaluates a formula of a rule for a cell. Formulas are relative to the first cell of the
 * ranges.
 */
export function ruleFormulaEvaluator(sheet: number, { ranges }: FormatRule, evaluate: RuleEvaluator) {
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
