import type { ParagraphNode } from "@zorvy/zizove";
import { commandManager } from "../editing/CommandManager.ts";
import { edit, trackingSwitch } from "../editing/TrackingSwitch.ts";

/**
 * Gives a new paragraph the style that the previous paragraph's style defines for the next one. Returns whether it is a
 * different style.
 */
export function applyNextParagraphStyle(first: ParagraphNode, second: ParagraphNode): boolean {
  const { styles } = commandManager.document;
  const style = styles.getById(first.styleId);
  const following = styles.getById(style?.next);
  if (following?.type !== "paragraph" || following === style) return false;
  // Rejecting the new paragraph mark restores the previous paragraph, unless that has no older content.
  const isOld = [...first.stableChildren].some(({ length, ins }) => length && !ins);
  const styleId = following === styles.getDefault("paragraph") ? undefined : following.styleId;
  // If one of the styles defines numbering, direct numbering of the previous paragraph belongs to its own style.
  const isNumbered = [style!, following].some((named) => named.getParagraphStyle("numPr.numId") !== undefined);
  const own = isNumbered ? { styleId, numPr: undefined } : { styleId };
  (isOld ? trackingSwitch.plain : edit()).updateParagraphStyles(second, own);
  return true;
}
