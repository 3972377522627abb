import { type Range, subtractRanges } from "@zorvy/ranges";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { copyOfRule, type RuleFieldPaths, ruleFields, setAtPath } from "../following/adjustRule.ts";
import { EditedField, findMatchingPaths } from "../following/EditedField.ts";
import { rangesOfRule, ruleFieldsForRanges, setRuleRanges } from "../following/ruleRanges.ts";
import type { PasteLayout } from "./PasteLayout.ts";

const PRIORITIES = "ruleList|cfRule.*.priority";

/**
 * Replaces the conditional formats and data validations of the target by those of the source. On the same sheet, the
 * ranges of the rules are extended. On another sheet, copies are added after the existing rules. A protected sheet
 * keeps its validations, because users who fill in a form couldn't restore a drop-down list.
 */
export function copyRules(context: InstructionContext, layout: PasteLayout, { onlyFormats = false } = {}): void {
  const { format, extendedFormat, validation, extendedValidation } = ruleFields;
  const keepsValidations = onlyFormats || context.worksheet(layout.dstSheet).sheetProtection?.sheet;
  const forms: readonly RuleFieldPaths[] = [
    format,
    extendedFormat,
    ...(keepsValidations ? [] : [validation, extendedValidation]),
  ];
  const [source, target] = [layout.srcSheet, layout.dstSheet].map(
    (sheet) => new EditedField(context, ["worksheet", sheet]),
  ) as [EditedField, EditedField];
  const isSameSheet = layout.srcSheet === layout.dstSheet;
  const { targets } = layout;
  const landed = (ranges: Range[]) => ranges.flatMap((range) => layout.coverOf(range));

  for (const form of forms) {
    for (const rule of target.each(form.pattern)) {
      const ranges = rangesOfRule(rule, form);
      if (ranges.length)
        setRuleRanges(rule, form, [...subtractRanges(ranges, targets), ...(isSameSheet ? landed(ranges) : [])]);
    }
  }
  if (isSameSheet) return;

  const priorities = forms.flatMap(({ pattern }) => target.each<number>(`${pattern}.${PRIORITIES}`));
  const lastPriority = priorities.reduce((last, { value }) => Math.max(last, value), 0);
  const newIds = new Map<string, string>();
  for (const { value } of source.each<string>(`${ruleFields.extendedFormat.pattern}.cfRule.*.id`))
    newIds.set(value, "");
  // The two parts of a data bar refer to each other by an id.
  const renew = (_: string, value: any) =>
    newIds.has(value) ? newIds.get(value) || newIds.set(value, context.host.newId()).get(value) : value;
  for (const form of forms) {
    for (const rule of source.each(form.pattern).reverse()) {
      const ranges = landed(rangesOfRule(rule, form));
      if (ranges.length === 0) continue;
      const copy = JSON.parse(JSON.stringify(copyOfRule(rule)), renew);
      for (const [field, value] of ruleFieldsForRanges(rule, form, ranges)) setAtPath(copy, field, value);
      for (const field of findMatchingPaths(copy, PRIORITIES))
        setAtPath(copy, field, rule.at(...field).value + lastPriority);
      rule.addAlike(layout.dstSheet, copy);
    }
  }
}
