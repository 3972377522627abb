import type { ParagraphNode } from "@zorvy/zizove";
import { commandManager } from "../editing/CommandManager.ts";
import { edit, trackingSwitch } from "../editing/TrackingSwitch.ts";

/** Gives a new paragraph the style that the one above names to follow it. Returns whether that is another one. */
export function applyNextParagraphStyle(first: ParagraphNode, second: ParagraphNode): boolean {
  const { styles } = commandManager.document;
  const style = styles.getById(first.styleId);
  const following = styles.getById(style?.next);
  if (following?.type !== "paragraph" || following === style) return false;
  // Rejecting the new mark brings back the paragraph above, unless nothing is left of that.
  const isOld = [...first.stableChildren].some(({ length, ins }) => length && !ins);
  const styleId = following === styles.getDefault("paragraph") ? undefined : following.styleId;
  // Where the styles say what is numbered, a number that the paragraph above names itself is that of its own style.
  const isNumbered = [style!, following].some((named) => named.getParagraphStyle("numPr.numId") !== undefined);
  const own = isNumbered ? { styleId, numPr: undefined } : { styleId };
  (isOld ? trackingSwitch.plain : edit()).updateParagraphStyles(second, own);
  return true;
}
