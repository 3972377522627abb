import { shiftRuleFormula } from "@zorvy/formulas";
import { boundingRange, fromSqref, mergeRanges, type Range, subtractRanges, toSqref } from "@zorvy/ranges";
import { isEqual } from "@zorvy/utils";
import type { RuleFieldPaths } from "./adjustRule.ts";
import { type EditedField, findMatchingPaths } from "./EditedField.ts";

/** Returns the ranges of a data validation, or of a block of conditional formats. */
export function rangesOfRule(rule: EditedField, form: RuleFieldPaths): Range[] {
  return fromSqref(rule.at(...form.ranges).value);
}

/**
 * Applies a rule to other ranges, and rewrites its formulas relative to their top left cell, so that they still test
 * the same for cells that it keeps. Removes the rule if `ranges` is empty.
 */
export function setRuleRanges(rule: EditedField, form: RuleFieldPaths, ranges: readonly Range[]): void {
  if (!ranges.length) rule.remove();
  else if (!isEqual(ranges, rangesOfRule(rule, form))) {
    for (const [field, value] of ruleFieldsForRanges(rule, form, ranges)) rule.at(...field).set(value);
  }
}

/** Removes ranges from all data validations or conditional formats of a sheet that have one of these forms. */
export function removeRulesFromRanges(
  worksheet: EditedField,
  forms: readonly RuleFieldPaths[],
  removed: readonly Range[],
): void {
  for (const form of forms) {
    for (const rule of worksheet.each(form.pattern)) {
      const ranges = rangesOfRule(rule, form);
      if (ranges.length) setRuleRanges(rule, form, subtractRanges(ranges, removed));
    }
  }
}

/** Returns the changed fields of a rule for other ranges, with its formulas relative to their top left cell. */
export function ruleFieldsForRanges(rule: EditedField, form: RuleFieldPaths, ranges: readonly Range[]) {
  const to = boundingRange(ranges)!;
  const from = boundingRange(rangesOfRule(rule, form)) ?? to;
  const formulas = form.formulas.flatMap((pattern) => findMatchingPaths(rule.value, pattern));
  return [
    [form.ranges, toSqref(mergeRanges(ranges))] as const,
    ...formulas.map(
      (field) => [field, shiftRuleFormula(rule.at(...field).value, [from[0], from[1]], [to[0], to[1]])] as const,
    ),
  ];
}
