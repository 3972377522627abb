import { boundingRange, fromSqref, type Range, toSqref } from "@zorvy/ranges";
import { cloneFrom, type ModelPath } from "@zorvy/workbook";
import { adjustFormula } from "./adjustFormulas.ts";
import { type EditedField, findMatchingPaths } from "./EditedField.ts";
import { fragmentRule } from "./fragmentRule.ts";
import type { ReferenceChange } from "./ReferenceChange.ts";

/** Where a kind of conditional format or data validation stores its ranges and, as patterns, its formulas. */
export interface RuleFieldPaths {
  /** The pattern of the rules in a worksheet. */
  readonly pattern: string;
  readonly ranges: ModelPath;
  readonly formulas: readonly string[];
}

const SCALES = "colorScale|dataBar|iconSet";

export const ruleFields = {
  format: {
    pattern: "conditionalFormatting.*",
    ranges: ["sqref"],
    formulas: ["ruleList.*.formulaList.*.v_", `ruleList.*.${SCALES}.cfvo|conditionalFormattingValueObject.*.val`],
  },
  extendedFormat: {
    pattern: "extLst.ext.*.conditionalFormattings.conditionalFormatting.*",
    ranges: ["sqref", "v_"],
    formulas: ["cfRule.*.f.*.v_", `cfRule.*.${SCALES}.cfvo.*.f.v_`],
  },
  validation: {
    pattern: "dataValidations.dataValidation.*",
    ranges: ["sqref"],
    formulas: ["formula1|formula2.v_"],
  },
  extendedValidation: {
    pattern: "extLst.ext.*.dataValidations.dataValidation.*",
    ranges: ["sqref", "v_"],
    formulas: ["formula1|formula2.f.v_"],
  },
} satisfies Record<string, RuleFieldPaths>;

/** Matches rules that compare a cell with all others in their ranges. They can't be split. */
const OVER_ALL_CELLS = new RegExp(`^(${SCALES}|top10|aboveAverage|duplicateValues|uniqueValues)$`);

/**
 * Returns a function that moves a rule with its cells. The rule is split if its cells need different formulas or are on
 * two sheets.
 */
export function adjustRule(form: RuleFieldPaths) {
  return (edited: EditedField, change: ReferenceChange): void => {
    const fields = form.formulas.flatMap((pattern) => findMatchingPaths(edited.value, pattern));
    const ranges = fromSqref(edited.at(...form.ranges).value);
    const isValidation = form.pattern.includes("dataValidations");
    const cells = isValidation && change.cells?.hasValidation ? { ...change.cells, next: undefined } : change.cells;
    if (!cells || !ranges.length) {
      fields.forEach((field) => adjustFormula(edited.at(...field), change));
      return;
    }

    const formulas = fields.map((field): string => edited.at(...field).value);
    const rules: readonly { type?: string }[] = edited.value.ruleList ?? edited.value.cfRule ?? [];
    const staysWhole = rules.some(({ type = "" }) => OVER_ALL_CELLS.test(type));
    const rule = { sheet: edited.sheet, ranges, formulas };
    const fragments = fragmentRule(rule, { ...change, cells }, staysWhole);
    const [only] = fragments;
    // The other sheet may have no such list in an extension.
    if (fragments.length === 1 && only!.sheet !== edited.sheet && edited.path[2] !== "extLst") {
      const moved = edited.moveTo(only!.sheet);
      moved.at(...form.ranges).set(toSqref(only!.ranges));
      fields.forEach((field, index) => moved.at(...field).set(only!.formulas[index]));
      return;
    }
    const own = fragments.find(({ sheet }) => sheet === edited.sheet);
    for (const fragment of fragments) {
      if (fragment === own) continue;
      const copy = copyOfRule(edited);
      setAtPath(copy, form.ranges, toSqref(fragment.ranges));
      fields.forEach((field, index) => setAtPath(copy, field, fragment.formulas[index]));
      edited.addAlike(fragment.sheet, copy);
    }
    if (!own) {
      edited.remove();
      return;
    }
    if (!isSameList(own.ranges, ranges)) edited.at(...form.ranges).set(toSqref(own.ranges));
    const [old, next] = [boundingRange(ranges)!, boundingRange(own.ranges)!];
    const corner = cells.place([edited.sheet, old[0], old[1], old[0], old[1]]);
    const isForOther = corner?.[1] !== next[0] || corner[2] !== next[1];
    // Formulas are relative to the first cell.
    for (const [index, field] of fields.entries())
      edited.at(...field)[isForOther ? "setAnew" : "set"](own.formulas[index]);
  };
}

/**
 * Copies a rule without its id. Only the two parts of a data bar keep theirs, because they refer to each other by it.
 */
export function copyOfRule({ value, context }: EditedField): any {
  const { uid, ...copy } = cloneFrom(value);
  delete copy.unsupported_?.attributes_?.["xr:uid"];
  for (const rule of copy.cfRule ?? []) if (rule.id && rule.type !== "dataBar") rule.id = context.host.newId();
  return copy;
}

/** Sets a field of a new copy. */
export function setAtPath(copy: any, path: ModelPath, value: unknown): void {
  path.slice(0, -1).reduce((holder, step) => holder[step], copy)[path.at(-1)!] = value;
}

function isSameList(first: readonly Range[], second: readonly Range[]): boolean {
  return toSqref(first).join() === toSqref(second).join();
}
