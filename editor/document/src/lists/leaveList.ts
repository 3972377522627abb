import type { ParagraphNode } from "@zorvy/zizove";
import { edit } from "../editing/TrackingSwitch.ts";

/** The change after which the list, or the style, says where a paragraph begins. */
export const noOwnIndents = { ind: { start: undefined, firstLineHanging: undefined } };

/** Takes the labels of list items away, with the indents that went with them, within a command. */
export function leaveList(items: readonly ParagraphNode[]): void {
  for (const item of items) {
    const style = item.styles.ownStyles.paragraphStyleClass;
    // Other programs give this style to every item, for nothing but its indent.
    if (style?.name?.toLowerCase() === "list paragraph") edit().updateParagraphStyles(item, { styleId: undefined });
    edit().updateParagraphStyles(item, { numPr: undefined, ...noOwnIndents });
    if (item.isNumbering) edit().updateParagraphStyles(item, { numPr: { numId: 0 } });
  }
}
