import type { Numbering, ParagraphNode, Snapshot } from "@zorvy/zizove";

export type ListMode = "bullet" | "numbered";

/** A kind of list that the user can choose. */
export interface ListDefinition {
  readonly id: string;
  readonly mode: ListMode;
  /** Whether its first level numbers headings, whose larger labels need more space. */
  readonly beginsWithHeadings?: boolean;
  /** Returns the number format and the label template of a level. */
  labelAt(level: number): readonly [numFmt: string, lvlText: string];
}

export const LEVEL_COUNT = 9;

/**
 * In pixels: the indent of each level relative to the previous one, the width of a label, and that of each additional
 * number in it.
 */
export const LEVEL_STEP = 48;
const LABEL_WIDTH = 24;
const NUMBER_WIDTH = 12;

function bullets(id: string, signs: string): ListDefinition {
  return { id, mode: "bullet", labelAt: (level) => ["bullet", signs[level % signs.length]!] };
}

function numbers(id: string, formats: readonly string[], suffix: string): ListDefinition {
  return { id, mode: "numbered", labelAt: (level) => [formats[level % formats.length]!, `%${level + 1}${suffix}`] };
}

/** The first definition of each mode is the standard one. */
export const listDefinitions: Record<ListMode, readonly [ListDefinition, ...ListDefinition[]]> = {
  bullet: [bullets("disc", "•◦▪"), bullets("dash", "–"), bullets("square", "▪▫"), bullets("arrow", "►•◦")],
  numbered: [
    numbers("decimal", ["decimal", "lowerLetter", "lowerRoman"], "."),
    {
      id: "legal",
      mode: "numbered",
      beginsWithHeadings: true,
      labelAt: (level) => ["decimal", Array.from({ length: level + 1 }, (_, above) => `%${above + 1}.`).join("")],
    },
    numbers("parenthesis", ["decimal", "lowerLetter", "lowerRoman"], ")"),
    numbers("russian", ["russianLower", "decimal"], ")"),
    numbers("letter", ["upperLetter", "lowerLetter", "lowerRoman"], "."),
    numbers("roman", ["upperRoman", "upperLetter", "decimal"], "."),
  ],
};

/** Returns the levels of a definition in the document's format. */
export function levelsOf({ labelAt, beginsWithHeadings }: ListDefinition): Snapshot {
  const levels = Array.from({ length: LEVEL_COUNT }, (_, ilvl) => {
    const [numFmt, lvlText] = labelAt(ilvl);
    const more = Math.max(beginsWithHeadings ? 1 : 0, lvlText.split("%").length - 2) * NUMBER_WIDTH;
    const ind = { start: (ilvl + 1) * LEVEL_STEP, firstLineHanging: -LABEL_WIDTH - more };
    return { ilvl, start: 1, numFmt: { val: numFmt }, lvlText: { val: lvlText }, lvlJc: "left", pPr: { ind } };
  });
  return { ...levels };
}

/**
 * Whether a list has the labels of a definition at the given levels. Two levels suffice to distinguish the definitions.
 */
export function hasLabelsOf(list: Numbering, { labelAt }: ListDefinition, levels: readonly number[] = [0, 1]): boolean {
  return levels.every((level) => {
    const [numFmt, lvlText] = labelAt(level);
    return hasLabel(list, level, numFmt, lvlText);
  });
}

/** Whether two lists have the same labels at a level. */
export function hasSameLabels(list: Numbering, other: Numbering, level: number): boolean {
  const [numFmt, lvlText] = (["numFmt.val", "lvlText.val"] as const).map((key) => other.getNumberingStyle(key, level));
  return hasLabel(list, level, numFmt, lvlText);
}

export function hasLabel(
  list: Numbering,
  level: number,
  numFmt: string | undefined,
  lvlText: string | undefined,
): boolean {
  return (
    list.getNumberingStyle("numFmt.val", level) === numFmt && list.getNumberingStyle("lvlText.val", level) === lvlText
  );
}

/**
 * Returns `undefined` for a paragraph without a label. Some applications put all headings into a list without labels.
 */
export function listModeOf({ styles, numberingLevel: level = 0 }: ParagraphNode): ListMode | undefined {
  const numFmt = styles.getNumberingStyle("numFmt.val", level);
  if (numFmt === "bullet") return "bullet";
  const template = styles.getNumberingStyle("lvlText.val", level) ?? "";
  return (numFmt === "none" ? template.replace(/%\d/g, "") : template) ? "numbered" : undefined;
}

/** Whether a paragraph is displayed as a list item. */
export function isListItem(paragraph: ParagraphNode): boolean {
  return listModeOf(paragraph) !== undefined;
}
