import {
  type CursorLike,
  findAncestor,
  type ModelTreeNode,
  ParagraphIdentity,
  ParagraphNode,
  TableIdentity,
} from "@zorvy/zizove";
import { command } from "../editing/command.ts";
import { blockBefore } from "../editing/pairs.ts";
import { edit } from "../editing/TrackingSwitch.ts";
import { changeListLevel } from "../lists/changeListLevel.ts";
import { leaveList } from "../lists/leaveList.ts";
import { findLevelStyle } from "../lists/levelStyles.ts";
import { isListItem } from "../lists/listDefinitions.ts";
import { editorSelection } from "../places/EditorSelection.ts";
import { isAtEndOfParagraph, isAtStartOfParagraph, paragraphOf, startOf } from "../places/places.ts";
import { paragraphsToFormat } from "../places/selectedNodes.ts";
import { cellOf } from "../places/TableRect.ts";
import { applyNextParagraphStyle, insertParagraphMark } from "../typing/insertParagraphMark.ts";
import { typeText } from "../typing/typeText.ts";
import { beginParagraph } from "./beginParagraph.ts";
import { changeIndent, findIndentTarget, type IndentDirection } from "./changeIndent.ts";

/** Whether Tab leads to another cell. In a list it changes the list, in a table as anywhere else. */
export function tabLeavesCell(): boolean {
  return cellOf(editorSelection.last.head.node) !== undefined && findIndentTarget() === "paragraphs";
}

/**
 * Tab, and with -1 Shift+Tab, where they don't lead to another cell. Only the pages know whether a caret stands where a line
 * begins in the middle of its paragraph. Returns whether the key has indented.
 */
export function handleTabKey(direction: IndentDirection, isAtStartOfLine = false): boolean {
  const indents = takesLines(direction, isAtStartOfLine) || findIndentTarget() !== "paragraphs";
  if (indents) changeIndent(direction, "tab");
  else typeText("\t");
  return indents;
}

/** Whether the selection means whole lines, and not a place for a tab. In an empty paragraph the user is about to type behind one. */
function takesLines(direction: IndentDirection, isAtStartOfLine: boolean): boolean {
  const { caret, first } = editorSelection;
  if (first.isCellRange) return true;
  const isAtStart = isAtStartOfLine || isAtStartOfParagraph(first.from);
  if (caret) return isAtStart && (direction < 0 || !isAtEndOfParagraph(caret));
  return paragraphOf(first.from) !== paragraphOf(first.to) || (isAtStart && isAtEndOfParagraph(first.to));
}

/**
 * Enter: ends the paragraph. In an empty list item it leads one level out, and before a table it makes room for text. Behind a paragraph that is
 * marked as deleted it begins a new one, which stays by itself when that goes.
 */
export const handleEnterKey = command({ actionName: "handleEnterKey", beginsParagraph: true }, () => {
  const { caret } = editorSelection;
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

/** Whether nothing of a paragraph is left once what is marked as deleted goes. */
export function isStruck(paragraph: ParagraphNode): boolean {
  return [...paragraph.stableChildren].every(({ length, del }) => del || !length) && Boolean(paragraph.tail!.del);
}

/** The table that begins with a cursor's paragraph, unless a paragraph stands right above it. */
function findTableWithoutTextAbove(cursor: CursorLike): ModelTreeNode | undefined {
  const paragraph = paragraphOf(cursor);
  const table = findAncestor(paragraph, TableIdentity.is);
  if (!table || paragraphOf(startOf(table)) !== paragraph) return undefined;
  return ParagraphIdentity.is(blockBefore(table)) ? undefined : table;
}
