import {
  hasVisibleContent,
  type ModelTreeNode,
  type Numbering,
  ParagraphIdentity,
  type ParagraphNode,
  TableIdentity,
} from "@zorvy/zizove";
import { isClauseList, isHeading } from "./clauses.ts";
import { findItemAbove } from "./findItemAbove.ts";
import { isListItem, type ListMode } from "./listDefinitions.ts";

const MAX_PARAGRAPHS_BETWEEN = 3;

export interface WantedList {
  readonly mode: ListMode;
  fits(item: ParagraphNode): boolean;
  /** Whether new list items after other text continue this list. */
  isContinuedAfterText(list: Numbering): boolean;
}

/**
 * Returns an item of the list that the paragraphs join, or `undefined` for a new list. Prefers a matching item that is
 * selected or adjacent. Otherwise, former clauses rejoin their list, and numbered items after other text continue the
 * nearest previous list. `level` is the highest level that the paragraphs have, or had before they left their list.
 */
export function findListToJoin(
  paragraphs: readonly ParagraphNode[],
  { mode, fits, isContinuedAfterText: goesOn }: WantedList,
  level: number,
): ParagraphNode | undefined {
  const [first, last] = [paragraphs[0]!, paragraphs.at(-1)!];
  // A list below a numbered heading doesn't continue the headings.
  const isModel = (node: ModelTreeNode | undefined): node is ParagraphNode =>
    ParagraphIdentity.is(node) && isListItem(node) && fits(node) && !isHeading(node);
  const selected = paragraphs.find(isModel);
  if (selected) return selected;

  const isNew = !isListItem(first);
  const adjacent = isNew ? [blockAboveTables(first), last.effectiveNextSibling].filter(isModel) : [];
  const alike = adjacent.find(({ styles }) => hasLevel(styles.numberingStyle!, level));
  if (alike || mode === "bullet") return alike ?? adjacent[0];

  const wasClause = level > 0 || isHeading(first);
  return (
    (wasClause ? findItemAbove(first, isClauseList, { isWanted: fits }) : undefined) ??
    adjacent[0] ??
    (isNew ? itemBeforeText(first, goesOn) : undefined)
  );
}

/**
 * Returns the nearest previous item whose list the paragraph visibly continues. There may be a few other paragraphs
 * between them, but no heading.
 */
function itemBeforeText(
  paragraph: ParagraphNode,
  goesOn: WantedList["isContinuedAfterText"],
): ParagraphNode | undefined {
  let texts = 0;
  for (let block = paragraph.effectivePrevSibling; block; block = block.effectivePrevSibling) {
    if (!ParagraphIdentity.is(block) || !hasVisibleContent(block)) continue;
    if (isHeading(block)) return undefined;
    if (!isListItem(block)) {
      if (++texts > MAX_PARAGRAPHS_BETWEEN) return undefined;
    } else if (goesOn(block.styles.numberingStyle!)) return block;
  }
  return undefined;
}

function hasLevel(list: Numbering, level: number): boolean {
  return level === 0 || list.oneLevelList.some(({ numberingLevel }) => numberingLevel === level);
}

/** Returns the previous block, skipping tables and empty paragraphs. */
function blockAboveTables({ effectivePrevSibling }: ParagraphNode): ModelTreeNode | undefined {
  let block = effectivePrevSibling;
  while (TableIdentity.is(block) || (ParagraphIdentity.is(block) && !isListItem(block) && !hasVisibleContent(block))) {
    block = block.effectivePrevSibling;
  }
  return block;
}
