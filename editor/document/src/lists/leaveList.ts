import type { ParagraphNode } from "@zorvy/zizove";
import { edit } from "../editing/TrackingSwitch.ts";
import { isListItem } from "./listDefinitions.ts";

/** A formatting change that removes direct indents, so that those of the list or style apply. */
export const indentRemoval = { ind: { start: undefined, firstLineHanging: undefined } };

/**
 * Removes list items from their lists, including the indents of the list, within a command. They keep their levels for
 * rejoining a list.
 */
export function leaveList(items: readonly ParagraphNode[]): void {
  for (const item of items) {
    const ilvl = item.numberingLevel;
    const style = item.styles.ownStyles.paragraphStyleClass;
    // Other applications give every list item this style, only for its indent.
    if (style?.name?.toLowerCase() === "list paragraph") edit().updateParagraphStyles(item, { styleId: undefined });
    edit().updateParagraphStyles(item, { numPr: ilvl ? { numId: 0, ilvl } : undefined, ...indentRemoval });
    if (item.isNumbering) edit().updateParagraphStyles(item, { numPr: { numId: 0 } });
  }
}

/** Returns the level at which a paragraph joins a list: its present or former one. */
export function levelInList(paragraph: ParagraphNode): number {
  const hasLevel = isListItem(paragraph) || paragraph.numPr.numId === 0;
  return (hasLevel && paragraph.numberingLevel) || 0;
}
