import type { Numbering, ParagraphNode, Snapshot } from "@zorvy/zizove";
import { commandManager } from "../editing/CommandManager.ts";
import { command } from "../editing/command.ts";
import { edit } from "../editing/TrackingSwitch.ts";
import { toData } from "../instructions/snapshots.ts";
import { numbersClauses } from "./clauses.ts";
import { itemAbove } from "./itemAbove.ts";
import { looksAlike } from "./listDefinitions.ts";

/** The list above that an item's numbers could go on with. Nothing where they do so already. */
export function findListToContinue(item: ParagraphNode): number | undefined {
  const { numberingStyle: own, numberingLevel: level = 0 } = item.styles;
  if (!own) return undefined;
  const isOfKind = (list: Numbering) => looksAlike(list, own, level) && numbersClauses(list) === numbersClauses(own);
  const above = itemAbove(item, isOfKind, { acrossRows: true });
  const list = above?.styles.numberingStyle;
  if (!list || list === own) return undefined;
  const isCountedTogether = list.abstractNum === own.abstractNum;
  const restarts = [...own.lvlOverrides.values()].some((level) => level.restartsList);
  return isCountedTogether && !restarts ? undefined : list.numId;
}

/**
 * Lets an item, and what follows it in its list, go on with the numbers of the nearest list above that looks the same.
 */
export const continueNumbering = command({ actionName: "continueNumbering" }, (item: ParagraphNode) => {
  const numId = findListToContinue(item);
  if (numId !== undefined) moveRestOfList(item, numId);
});

/** Lets an item, and what follows it in its list, count from 1. The levels above the item's own count on. */
export const restartNumbering = command({ actionName: "restartNumbering" }, (item: ParagraphNode) => {
  const { document } = commandManager;
  const { numberingStyle: list, numberingLevel: level = 0 } = item.styles;
  if (!list) return;
  const numId = commandManager.chooseNumber(document.numbering.getNextNumId());
  const overrides: Snapshot = toData(list).lvlOverridesCollection ?? {};
  // What an override says of a level's look stays. Its start would make the levels above begin again, too.
  for (const above of Object.values<Snapshot>(overrides).filter(({ ilvl }) => ilvl < level)) {
    if (above.lvlText) above.keepsCounting = true;
    else delete overrides[above.ilvl];
  }
  overrides[level] = { ...overrides[level], ilvl: level, start: 1, keepsCounting: undefined };
  const data = { numId, abstractNumId: list.abstractNumId, lvlOverridesCollection: overrides };
  edit().setNodeAsProperty(document, data, ["numbering", "numsCollection", String(numId)]);
  moveRestOfList(item, numId);
});

function moveRestOfList(item: ParagraphNode, numId: number): void {
  const items = item.styles.numberingStyle!.oneLevelList;
  const levels = items.slice(items.indexOf(item)).map((other) => [other, other.numberingLevel ?? 0] as const);
  for (const [other, ilvl] of levels) edit().updateParagraphStyles(other, { numPr: { numId, ilvl } });
}
