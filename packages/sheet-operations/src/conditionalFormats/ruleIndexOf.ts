import { fromSqref, type Range, RangeIndex } from "@zorvy/ranges";
import { memoizeByObject, type PartNode, type WorksheetNode } from "@zorvy/workbook";

/** Where in a sheet a rule stands. */
export interface RuleLocation {
  /** Its block, which has the ranges. */
  readonly cfIndex: number;
  readonly ruleIndex: number;
  /** Set where the block lies in one of the sheet's extensions. */
  readonly extensionIndex?: number;
}

/** One conditional format. */
export interface FormatRule extends RuleLocation {
  readonly rule: PartNode<"s:CT_CfRule"> | PartNode<"x14:CT_CfRule">;
  readonly ranges: readonly Range[];
  /** The second half of a data bar, with what the ordinary form can't say. It is no rule of its own. */
  readonly addition?: FormatRule;
}

/** So many rules of a sheet's extensions count. The others stay in the file. */
export const MOST_EXTENSION_RULES = 5000;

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
        // The pieces of a bar that has been cut to other cells have the same id.
        const halves = id ? extended.filter(({ rule }) => rule.id === id) : [];
        const addition = halves.find((half) => `${half.ranges}` === `${ranges}`) ?? halves[0];
        return { cfIndex, ruleIndex, rule, ranges, addition };
      }),
    );
    const additions = new Set(ordinary.map(({ addition }) => addition));
    const others = extended.filter((entry) => !additions.has(entry));
    const all: FormatRule[] = [...ordinary, ...others.slice(0, MOST_EXTENSION_RULES)];
    all.sort((a, b) => (a.rule.priority ?? 0) - (b.rule.priority ?? 0));
    const index = new RangeIndex(all.flatMap((entry) => entry.ranges.map((range) => [range, entry] as const)));
    return { all, index, isCut: others.length > MOST_EXTENSION_RULES };
  }),
);

/**
 * The rules of a sheet in the order in which they are asked. Of two with one priority, an ordinary one is the first.
 */
export function rulesOf({ conditionalFormatting, extLst }: WorksheetNode): readonly FormatRule[] {
  return indexRules(conditionalFormatting)(extLst.ext).all;
}

/** Whether the extensions of a sheet have more rules than count. */
export function hasTooManyRules({ conditionalFormatting, extLst }: WorksheetNode): boolean {
  return indexRules(conditionalFormatting)(extLst.ext).isCut;
}

/** The rules of a sheet by the cells that they cover. */
export function ruleIndexOf({ conditionalFormatting, extLst }: WorksheetNode): RangeIndex<FormatRule> {
  return indexRules(conditionalFormatting)(extLst.ext).index;
}
