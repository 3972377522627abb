import {
  hasVisibleContent,
  type ModelTreeNode,
  type Numbering,
  ParagraphIdentity,
  type ParagraphNode,
  type Snapshot,
  TableIdentity,
} from "@zorvy/zizove";
import { commandManager } from "../editing/CommandManager.ts";
import { command } from "../editing/command.ts";
import { edit } from "../editing/TrackingSwitch.ts";
import { paragraphsToFormat } from "../places/selectedNodes.ts";
import { itemAbove } from "./itemAbove.ts";
import { leaveList, noOwnIndents } from "./leaveList.ts";
import {
  isListItem,
  type ListDefinition,
  type ListMode,
  levelsOf,
  listDefinitions,
  listModeOf,
  looksLike,
} from "./listDefinitions.ts";

/** Makes the selected paragraphs a list of a look. A list that the selection touches changes as a whole. */
export const applyListToSelection = command({ actionName: "applyListToSelection" }, (definition: ListDefinition) => {
  const fits = (list: Numbering) => looksLike(list, definition);
  putIntoList(paragraphsToFormat(), definition, (item) => fits(item.numberingStyle!), fits);
});

/** Makes the selected paragraphs a list of the usual look, or takes them out where all are in one of this mode. */
export const toggleList = command({ actionName: "toggleList" }, (mode: ListMode) => {
  const paragraphs = paragraphsToFormat();
  const [usual] = listDefinitions[mode];
  const fits = (paragraph: ParagraphNode) => listModeOf(paragraph) === mode;
  if (paragraphs.every(fits)) leaveList(paragraphs);
  else putIntoList(paragraphs, usual, fits, (list) => looksLike(list, usual, [0]));
});

/**
 * Where an item that fits is selected or stands right beside the selection, its list goes on. Behind other text the nearest list
 * above does that `goesOn`: bullets need none.
 */
function putIntoList(
  paragraphs: ParagraphNode[],
  definition: ListDefinition,
  fits: (item: ParagraphNode) => boolean,
  goesOn: (list: Numbering) => boolean,
) {
  const [first, last] = [paragraphs[0]!, paragraphs.at(-1)!];
  const isNew = !isListItem(first);
  const beside = isNew ? [blockAboveTables(first), last.effectiveNextSibling] : [];
  const model =
    [...paragraphs, ...beside].find(
      (node): node is ParagraphNode => ParagraphIdentity.is(node) && isListItem(node) && fits(node) && !isHeading(node),
    ) ??
    (isNew && definition.mode === "numbered"
      ? itemAbove(first, (item, list) => goesOn(list) && !isHeading(item))
      : undefined);
  const lists = new Set<Numbering>(paragraphs.filter(isListItem).map(({ styles }) => styles.numberingStyle!));
  const items = new Set([...paragraphs, ...[...lists].flatMap((list) => list.oneLevelList)]);
  const changes = [...items].map((item) => {
    const wasItem = isListItem(item);
    return { item, wasItem, ilvl: (wasItem && item.numberingLevel) || 0 };
  });
  const numId = model?.numPr.numId ?? addList(levelsOf(definition));
  for (const { item, ilvl, wasItem } of changes) {
    if (wasItem && item.numPr.numId === numId) continue;
    edit().updateParagraphStyles(item, { numPr: { numId, ilvl }, ...(!wasItem && noOwnIndents) });
  }
}

/** What a reader sees above a paragraph when tables and empty lines are left out. */
function blockAboveTables({ effectivePrevSibling }: ParagraphNode): ModelTreeNode | undefined {
  let block = effectivePrevSibling;
  while (TableIdentity.is(block) || (ParagraphIdentity.is(block) && !isListItem(block) && !hasVisibleContent(block))) {
    block = block.effectivePrevSibling;
  }
  return block;
}

/** A list below a numbered heading is no continuation of the headings. */
export function isHeading({ outlineLvl = 9 }: ParagraphNode): boolean {
  return outlineLvl < 9;
}

/** Each list gets a definition of its own: lists that share one count together, and move together. */
export function addList(levels: Snapshot): number {
  const { document } = commandManager;
  const { numbering } = document;
  const abstractNumId = commandManager.chooseNumber(numbering.getNextAbstractNumId());
  const numId = commandManager.chooseNumber(numbering.getNextNumId());
  const look = { abstractNumId, multiLevelType: "multilevel", lvlCollection: levels };
  edit().setNodeAsProperty(document, look, ["numbering", "abstractNumsCollection", String(abstractNumId)]);
  edit().setNodeAsProperty(document, { numId, abstractNumId }, ["numbering", "numsCollection", String(numId)]);
  return numId;
}
