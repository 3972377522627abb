import type { Numbering, ParagraphNode } from "@zorvy/zizove";

export function isHeading({ outlineLvl = 9 }: ParagraphNode): boolean {
  return outlineLvl < 9;
}

/** Whether a list numbers headings or clauses, such as 1.1. */
export function isClauseList(list: Numbering): boolean {
  return list.oneLevelList.some((item) => {
    const template = list.getNumberingStyle("lvlText.val", item.numberingLevel ?? 0);
    return isHeading(item) || includesHigherLevel(template);
  });
}

/** Whether labels include the number of a higher level. */
export function includesHigherLevel(template: string | undefined): boolean {
  return /%\d.*%\d/.test(template ?? "");
}
