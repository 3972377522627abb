import type { Numbering, ParagraphNode, Snapshot } from "@zorvy/zizove";
import { commandManager } from "../editing/CommandManager.ts";
import { command } from "../editing/command.ts";
import { edit } from "../editing/TrackingSwitch.ts";
import { paragraphsToFormat } from "../positions/selectedNodes.ts";
import { findListToJoin, type WantedList } from "./findListToJoin.ts";
import { indentRemoval, leaveList, levelInList } from "./leaveList.ts";
import {
  hasLabelsOf,
  isListItem,
  type ListDefinition,
  type ListMode,
  levelsOf,
  listDefinitions,
  listModeOf,
} from "./listDefinitions.ts";

/**
 * Turns the selected paragraphs into a list with the labels of `definition`. Existing lists in the selection are
 * changed as a whole.
 */
export const applyListToSelection = command({ actionName: "applyListToSelection" }, (definition: ListDefinition) => {
  const goesOn = (list: Numbering) => hasLabelsOf(list, definition);
  const fits = (item: ParagraphNode) => goesOn(item.numberingStyle!);
  putIntoList(paragraphsToFormat(), definition, { mode: definition.mode, fits, isContinuedAfterText: goesOn });
});

/**
 * Turns the selected paragraphs into a standard list, or removes them from their lists if all are in one of this mode.
 */
export const toggleList = command({ actionName: "toggleList" }, (mode: ListMode) => {
  const paragraphs = paragraphsToFormat();
  const [usual] = listDefinitions[mode];
  const fits = (paragraph: ParagraphNode) => listModeOf(paragraph) === mode;
  if (paragraphs.every(fits)) leaveList(paragraphs);
  else putIntoList(paragraphs, usual, { mode, fits, isContinuedAfterText: (list) => hasLabelsOf(list, usual, [0]) });
});

function putIntoList(paragraphs: readonly ParagraphNode[], definition: ListDefinition, wanted: WantedList): void {
  const lists = new Set(paragraphs.filter(isListItem).map(({ styles }) => styles.numberingStyle!));
  const items = new Set([...paragraphs, ...[...lists].flatMap((list) => list.oneLevelList)]);
  const changes = [...items].map((item) => ({ item, wasItem: isListItem(item), ilvl: levelInList(item) }));
  const model = findListToJoin(paragraphs, wanted, Math.min(...changes.map(({ ilvl }) => ilvl)));
  const numId = model?.numPr.numId ?? addList(levelsOf(definition));
  for (const { item, ilvl, wasItem } of changes) {
    if (wasItem && item.numPr.numId === numId) continue;
    edit().updateParagraphStyles(item, { numPr: { numId, ilvl }, ...(!wasItem && indentRemoval) });
  }
}

/** Each list gets a definition of its own, because lists that share one are numbered and indented together. */
export function addList(levels: Snapshot): number {
  const { document } = commandManager;
  const { numbering } = document;
  const abstractNumId = commandManager.chooseNumber(numbering.getNextAbstractNumId());
  const numId = commandManager.chooseNumber(numbering.getNextNumId());
  const formatting = { abstractNumId, multiLevelType: "multilevel", lvlCollection: levels };
  edit().setNodeAsProperty(document, formatting, ["numbering", "abstractNumsCollection", String(abstractNumId)]);
  edit().setNodeAsProperty(document, { numId, abstractNumId }, ["numbering", "numsCollection", String(numId)]);
  return numId;
}
