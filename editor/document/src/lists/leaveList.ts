import type { ParagraphNode } from "@zorvy/zizove";
import { edit } from "../editing/TrackingSwitch.ts";
import { isListItem } from "./listDefinitions.ts";

/** The change after which the list, or the style, says where a paragraph begins. */
export const noOwnIndents = { ind: { start: undefined, firstLineHanging: undefined } };

/**
 * Takes the labels of list items away, with the indents that went with them, within a command. They keep their levels,
 * with which they come back.
 */
export function leaveList(items: readonly ParagraphNode[]): void {
  for (const item of items) {
    const ilvl = item.numberingLevel;
    const style = item.styles.ownStyles.paragraphStyleClass;
    // Other programs give this style to every item, for nothing but its indent.
    if (style?.name?.toLowerCase() === "list paragraph") edit().updateParagraphStyles(item, { styleId: undefined });
    edit().updateParagraphStyles(item, { numPr: ilvl ? { numId: 0, ilvl } : undefined, ...noOwnIndents });
    if (item.isNumbering) edit().updateParagraphStyles(item, { numPr: { numId: 0 } });
  }
}

/** The level at which a paragraph goes into a list: its own, or the one that it had before it left one. */
export function levelInList(paragraph: ParagraphNode): number {
  const hasLevel = isListItem(paragraph) || paragraph.numPr.numId === 0;
  return (hasLevel && paragraph.numberingLevel) || 0;
}
