import type { Numbering, ParagraphNode } from "@zorvy/zizove";

export function isHeading({ outlineLvl = 9 }: ParagraphNode): boolean {
  return outlineLvl < 9;
}

/** Whether a list numbers the sections of a text, and what they consist of: 1.1. */
export function numbersClauses(list: Numbering): boolean {
  return list.oneLevelList.some((item) => {
    const template = list.getNumberingStyle("lvlText.val", item.numberingLevel ?? 0);
    return isHeading(item) || namesLevelAbove(template);
  });
}

/** Whether the labels of a template repeat the number of what their items are in. */
export function namesLevelAbove(template: string | undefined): boolean {
  return /%\d.*%\d/.test(template ?? "");
}
