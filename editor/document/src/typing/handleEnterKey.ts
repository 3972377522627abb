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
import { blockBefore } from "../editing/pairs.ts";
import { edit } from "../editing/TrackingSwitch.ts";
import { changeListLevel } from "../lists/changeListLevel.ts";
import { findLevelStyle } from "../lists/findLevelStyle.ts";
import { leaveList } from "../lists/leaveList.ts";
import { isListItem } from "../lists/listDefinitions.ts";
import { editorSelection } from "../places/EditorSelection.ts";
import { isAtEndOfParagraph, isAtStartOfParagraph, paragraphOf, startOf } from "../places/places.ts";
import { paragraphsToFormat } from "../places/selectedNodes.ts";
import { applyNextParagraphStyle } from "./applyNextParagraphStyle.ts";
import { insertParagraphMark } from "./insertParagraphMark.ts";

/**
 * Enter: ends the paragraph. In an empty list item it leads one level out, and before a table it makes room for text.
 * Behind a paragraph that is marked as deleted it begins a new one, which stays when the deleted one goes. It breaks
 * text only: selected cells and pictures keep what they hold.
 */
export const handleEnterKey = command({ actionName: "handleEnterKey", beginsParagraph: true }, () => {
  const { caret, kind } = editorSelection;
  if (kind === "cells" || kind === "picture") return;
  if (caret && isAtEndOfParagraph(caret) && isStruck(paragraphOf(caret))) {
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
 * Makes a paragraph beside the one of the caret, which stays whole, and puts the caret there. It looks like that one.
 */
const beginParagraph = command({ actionName: "beginParagraph" }, (): ParagraphNode => {
  const { from } = editorSelection.first;
  const beside = paragraphOf(from);
  const begun = emptyParagraphLike(beside);
  if (isAtStartOfParagraph(from)) edit().addToElement(beside, begun, "prev");
  else if (hasTrackedBreak(beside)) edit().insertChildElement(beside.parent!.nextSibling!, begun);
  else edit().addToElement(beside, begun);
  editorSelection.setCaret(startOf(begun));
  return begun;
});

/**
 * Whether a paragraph ends a section whose break may go. The last mark goes with the break, and a new paragraph there
 * would, too.
 */
function hasTrackedBreak({ glyphNode, parent }: ParagraphNode): boolean {
  return glyphNode.isSectionSplitter() && Boolean(parent!.tail!.ins ?? parent!.tail!.del);
}

/** Whether nothing of a paragraph is left once what is marked as deleted goes. */
function isStruck(paragraph: ParagraphNode): boolean {
  return [...paragraph.stableChildren].every(({ length, del }) => del || !length) && Boolean(paragraph.tail!.del);
}

/** The table that begins with a cursor's paragraph, unless a paragraph stands right above it. */
function findTableWithoutTextAbove(cursor: CursorLike): ModelTreeNode | undefined {
  const paragraph = paragraphOf(cursor);
  const table = findAncestor(paragraph, TableIdentity.is);
  if (!table || paragraphOf(startOf(table)) !== paragraph) return undefined;
  return ParagraphIdentity.is(blockBefore(table)) ? undefined : table;
}
