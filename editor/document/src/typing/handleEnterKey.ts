import {
  type CursorLike,
  findAncestor,
  type ModelTreeNode,
  ParagraphIdentity,
  ParagraphNode,
  TableIdentity,
} from "@zorvy/zizove";
import { command } from "../editing/command.ts";
import { emptyParagraphLike } from "../editing/emptyParagraphLike.ts";
import { blockBefore } from "../editing/markers.ts";
import { edit } from "../editing/TrackingSwitch.ts";
import { changeListLevel } from "../lists/changeListLevel.ts";
import { findLevelStyle } from "../lists/findLevelStyle.ts";
import { leaveList } from "../lists/leaveList.ts";
import { isListItem } from "../lists/listDefinitions.ts";
import { editorSelection } from "../positions/EditorSelection.ts";
import { isAtEndOfParagraph, isAtStartOfParagraph, paragraphOf, startOf } from "../positions/positions.ts";
import { paragraphsToFormat } from "../positions/selectedNodes.ts";
import { applyNextParagraphStyle } from "./applyNextParagraphStyle.ts";
import { insertParagraphMark } from "./insertParagraphMark.ts";

/**
 * Enter: ends the paragraph. In an empty list item, moves it one level up. Before a table at the start of a story,
 * inserts a paragraph above it. After a paragraph that is marked as deleted, begins a new one that stays when the
 * deletion is accepted. Does nothing if cells or a picture are selected.
 */
export const handleEnterKey = command({ actionName: "handleEnterKey", beginsParagraph: true }, () => {
  const { caret, kind } = editorSelection;
  if (kind === "cells" || kind === "picture") return;
  if (caret && isAtEndOfParagraph(caret) && isCompletelyDeleted(paragraphOf(caret))) {
    const struck = paragraphOf(caret);
    return void applyNextParagraphStyle(struck, beginParagraph()!);
  }
  if (!caret || !isAtStartOfParagraph(caret)) return void insertParagraphMark();
  const table = findTableWithoutTextAbove(caret);
  const [paragraph] = paragraphsToFormat() as [ParagraphNode];
  if (table) editorSelection.setCaret(startOf(edit().addToElement(table, ParagraphNode.new({}), "prev")));
  else if (!isListItem(paragraph) || !isAtEndOfParagraph(caret)) insertParagraphMark();
  else if (paragraph.numberingLevel || findLevelStyle(paragraph, -1)) changeListLevel([paragraph], -1);
  else leaveList([paragraph]);
});

/**
 * Inserts a paragraph with the same formatting next to that of the caret, without splitting it, and moves the caret
 * there.
 */
const beginParagraph = command({ actionName: "beginParagraph" }, (): ParagraphNode => {
  const { from } = editorSelection.first;
  const adjacent = paragraphOf(from);
  const begun = emptyParagraphLike(adjacent);
  if (isAtStartOfParagraph(from)) edit().addToElement(adjacent, begun, "prev");
  else if (hasTrackedBreak(adjacent)) edit().insertChildElement(adjacent.parent!.nextSibling!, begun);
  else edit().addToElement(adjacent, begun);
  editorSelection.setCaret(startOf(begun));
  return begun;
});

/**
 * Whether a paragraph ends a section whose break is a revision. Resolving the revision can delete the last mark and a
 * new paragraph there with the break.
 */
function hasTrackedBreak({ glyphNode, parent }: ParagraphNode): boolean {
  return glyphNode.isSectionSplitter() && Boolean(parent!.tail!.ins ?? parent!.tail!.del);
}

/** Whether a paragraph will be gone once its deletions are accepted. */
function isCompletelyDeleted(paragraph: ParagraphNode): boolean {
  return [...paragraph.stableChildren].every(({ length, del }) => del || !length) && Boolean(paragraph.tail!.del);
}

/** Returns the table that begins with the cursor's paragraph, unless there is a paragraph directly above the table. */
function findTableWithoutTextAbove(cursor: CursorLike): ModelTreeNode | undefined {
  const paragraph = paragraphOf(cursor);
  const table = findAncestor(paragraph, TableIdentity.is);
  if (!table || paragraphOf(startOf(table)) !== paragraph) return undefined;
  return ParagraphIdentity.is(blockBefore(table)) ? undefined : table;
}
