import { shiftRuleFormula } from "@zorvy/formulas";
import { boundingRange, fromSqref, type Range, subtractRanges, toSqref, uniteRanges } from "@zorvy/ranges";
import { isEqual } from "@zorvy/utils";
import { pathsIn, type Site } from "./EditedField.ts";
import type { RuleForm } from "./followRule.ts";

/** The cells of a validation or of a block of conditional formats. */
export function rangesOfRule(site: Site, form: RuleForm): Range[] {
  return fromSqref(site.at(...form.ranges).value);
}

/** Gives it other cells. For those that it keeps its formulas mean what they did. Without cells it is removed. */
export function setRuleRanges(site: Site, form: RuleForm, ranges: readonly Range[]): void {
  if (!ranges.length) site.remove();
  else if (!isEqual(ranges, rangesOfRule(site, form))) {
    for (const [field, value] of fieldsForRanges(site, form, ranges)) site.at(...field).set(value);
  }
}

/** Takes cells from all of a sheet's validations or conditional formats of some forms. */
export function withdrawRules(worksheet: Site, forms: readonly RuleForm[], removed: readonly Range[]): void {
  for (const form of forms) {
    for (const site of worksheet.each(form.pattern)) {
      const ranges = rangesOfRule(site, form);
      if (ranges.length) setRuleRanges(site, form, subtractRanges(ranges, removed));
    }
  }
}

/** The fields of a rule that has other ranges, with its formulas as they read from the top left of these. */
export function fieldsForRanges(site: Site, form: RuleForm, ranges: readonly Range[]) {
  const to = boundingRange(ranges)!;
  const from = boundingRange(rangesOfRule(site, form)) ?? to;
  const formulas = form.formulas.flatMap((pattern) => pathsIn(site.value, pattern));
  return [
    [form.ranges, toSqref(uniteRanges(ranges))] as const,
    ...formulas.map(
      (field) => [field, shiftRuleFormula(site.at(...field).value, [from[0], from[1]], [to[0], to[1]])] as const,
    ),
  ];
}
