import type { ParagraphNode, Snapshot } from "@zorvy/zizove";
import { edit } from "../editing/TrackingSwitch.ts";
import { toWholeTwips } from "../editing/toWholeTwips.ts";
import { findLevelStyle } from "./findLevelStyle.ts";
import { indentStepOf } from "./indentLimits.ts";
import { indentRemoval } from "./leaveList.ts";

/**
 * Moves list items one level down, or up if `by` is -1, as far as their lists have levels. Only valid within a command.
 * If an item is at the top level already, reduces its additional indent by one step.
 */
export function changeListLevel(items: readonly ParagraphNode[], by: 1 | -1): void {
  const changes = items.map((item) => [item, toNextLevel(item, by)] as const);
  for (const [item, pPr] of changes) if (pPr) edit().updateParagraphStyles(item, pPr);
}

function toNextLevel(item: ParagraphNode, by: 1 | -1): Snapshot | undefined {
  const { styles, numberingStyle: list, numberingLevel: level = 0 } = item;
  const ilvl = level + by;
  const hasLevel = list?.getNumberingStyle("ilvl", ilvl) !== undefined;
  const levelStyle = hasLevel ? undefined : findLevelStyle(item, by);
  if (levelStyle) return { styleId: levelStyle.styleId, numPr: undefined, ...indentRemoval };
  const own = styles.ownStyles.getOwnParagraphStyle("ind.start");
  const startAt = (at: number) => list?.getParagraphStyle("ind.start", at) ?? 0;
  if (ilvl < 0) {
    if (own === undefined || own <= startAt(level)) return undefined;
    return { ind: { start: toWholeTwips(Math.max(startAt(level), own - indentStepOf(item))) } };
  }
  if (!list || !hasLevel) return undefined;
  // If the levels have styles, like those of headings, the style determines the level.
  const style = item.root.styles?.getById(list.getNumberingStyle("styleId", ilvl));
  const goesByStyle = style && list.getNumberingStyle("styleId", level) === item.styleId;
  const pPr: Snapshot = goesByStyle ? { styleId: style.styleId } : {};
  if (!goesByStyle || styles.ownStyles.getOwnParagraphStyle("numPr")) pPr.numPr = { numId: item.numPr.numId, ilvl };

  // A direct indent would override that of the new level, so it is adjusted.
  if (own !== undefined) pPr.ind = { start: toWholeTwips(Math.max(0, own + startAt(ilvl) - startAt(level))) };
  return pPr;
}
