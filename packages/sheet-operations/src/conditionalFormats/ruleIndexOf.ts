import { fromSqref, type Range, RangeIndex } from "@zorvy/ranges";
import { memoizeByObject, type PartNode, type WorksheetNode } from "@zorvy/workbook";

/** The position of a rule in its sheet. */
export interface RuleLocation {
  /** The index of its block, which contains the ranges. */
  readonly cfIndex: number;
  readonly ruleIndex: number;
  /** Set if the block is in an extension of the sheet. */
  readonly extensionIndex?: number;
}

/** A conditional format. */
export interface FormatRule extends RuleLocation {
  readonly rule: PartNode<"s:CT_CfRule"> | PartNode<"x14:CT_CfRule">;
  readonly ranges: readonly Range[];
  /** The second part of a data bar, with properties that ordinary rules can't contain. It isn't a separate rule. */
  readonly addition?: FormatRule;
}

/** Maximum number of rules from extensions that are applied. The others stay in the file. */
export const MAX_EXTENSION_RULES = 5000;

const indexRules = memoizeByObject((blocks: WorksheetNode["conditionalFormatting"]) =>
  memoizeByObject((extensions: WorksheetNode["extLst"]["ext"]) => {
    const extended = extensions.flatMap(({ conditionalFormattings }, extensionIndex) =>
      (conditionalFormattings?.conditionalFormatting ?? []).flatMap(({ cfRule, sqref }, cfIndex) =>
        cfRule.map((rule, ruleIndex) => ({ cfIndex, ruleIndex, extensionIndex, rule, ranges: fromSqref(sqref?.v_) })),
      ),
    );
    const ordinary = blocks.flatMap(({ ruleList, sqref }, cfIndex) =>
      ruleList.map((rule, ruleIndex): FormatRule => {
        const id = rule.extLst?.ext.find((ext) => ext.id)?.id?.v_;
        const ranges = fromSqref(sqref);
        // If a data bar was split into several ranges, the parts have the same id.
        const halves = id ? extended.filter(({ rule }) => rule.id === id) : [];
        const addition = halves.find((half) => `${half.ranges}` === `${ranges}`) ?? halves[0];
        return { cfIndex, ruleIndex, rule, ranges, addition };
      }),
    );
    const additions = new Set(ordinary.map(({ addition }) => addition));
    const others = extended.filter((entry) => !additions.has(entry));
    const all: FormatRule[] = [...ordinary, ...others.slice(0, MAX_EXTENSION_RULES)];
    all.sort((a, b) => (a.rule.priority ?? 0) - (b.rule.priority ?? 0));
    const index = new RangeIndex(all.flatMap((entry) => entry.ranges.map((range) => [range, entry] as const)));
    return { all, index, isCut: others.length > MAX_EXTENSION_RULES };
  }),
);

/** Returns the rules of a sheet in order of priority. If two have the same priority, ordinary rules come first. */
export function rulesOf({ conditionalFormatting, extLst }: WorksheetNode): readonly FormatRule[] {
  return indexRules(conditionalFormatting)(extLst.ext).all;
}

/** Whether the extensions of a sheet contain more rules than are applied. */
export function hasTooManyRules({ conditionalFormatting, extLst }: WorksheetNode): boolean {
  return indexRules(conditionalFormatting)(extLst.ext).isCut;
}

/** Returns the rules of a sheet, indexed by the cells that they cover. */
export function ruleIndexOf({ conditionalFormatting, extLst }: WorksheetNode): RangeIndex<FormatRule> {
  return indexRules(conditionalFormatting)(extLst.ext).index;
}
