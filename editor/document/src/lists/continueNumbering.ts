import type { Numbering, ParagraphNode, Snapshot } from "@zorvy/zizove";
import { commandManager } from "../editing/CommandManager.ts";
import { command } from "../editing/command.ts";
import { edit } from "../editing/TrackingSwitch.ts";
import { toData } from "../instructions/snapshots.ts";
import { isClauseList } from "./clauses.ts";
import { findItemAbove } from "./findItemAbove.ts";
import { hasSameLabels } from "./listDefinitions.ts";

/**
 * Returns the previous list whose numbering an item could continue, or `undefined` if there is none or it does so
 * already.
 */
export function findListToContinue(item: ParagraphNode): number | undefined {
  const { numberingStyle: own, numberingLevel: level = 0 } = item.styles;
  if (!own) return undefined;
  const isOfKind = (list: Numbering) => hasSameLabels(list, own, level) && isClauseList(list) === isClauseList(own);
  const above = findItemAbove(item, isOfKind, { acrossRows: true });
  const list = above?.styles.numberingStyle;
  if (!list || list === own) return undefined;
  const isCountedTogether = list.abstractNum === own.abstractNum;
  const restarts = [...own.lvlOverrides.values()].some((level) => level.restartsList);
  return isCountedTogether && !restarts ? undefined : list.numId;
}

/**
 * Makes an item and the following items of its list continue the numbering of the nearest previous list with the same
 * labels.
 */
export const continueNumbering = command({ actionName: "continueNumbering" }, (item: ParagraphNode) => {
  const numId = findListToContinue(item);
  if (numId !== undefined) moveRestOfList(item, numId);
});

/** Restarts the numbering of an item's list at 1 from this item on. Higher levels continue. */
export const restartNumbering = command({ actionName: "restartNumbering" }, (item: ParagraphNode) => {
  const { document } = commandManager;
  const { numberingStyle: list, numberingLevel: level = 0 } = item.styles;
  if (!list) return;
  const numId = commandManager.chooseNumber(document.numbering.getNextNumId());
  const overrides: Snapshot = toData(list).lvlOverridesCollection ?? {};
  // Overrides of a higher level's label are kept. Their start value would restart that level as well.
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
