import { editorSelection } from "../places/EditorSelection.ts";
import { isAtEndOfParagraph, isAtStartOfParagraph, paragraphOf } from "../places/places.ts";
import { cellOf } from "../places/TableRect.ts";
import { typeText } from "../typing/typeText.ts";
import { changeIndent, findIndentTarget, type IndentDirection } from "./changeIndent.ts";

/** Whether Tab leads to another cell. In a list it changes the list, in a table as anywhere else. */
export function tabLeavesCell(): boolean {
  return cellOf(editorSelection.last.head.node) !== undefined && findIndentTarget() === "paragraphs";
}

/**
 * Tab, and with -1 Shift+Tab, where they don't lead to another cell. Only the pages know whether a caret stands where a
 * line begins in the middle of its paragraph. Returns whether the key has indented.
 */
export function handleTabKey(direction: IndentDirection, isAtStartOfLine = false): boolean {
  const indents = takesLines(direction, isAtStartOfLine) || findIndentTarget() !== "paragraphs";
  if (indents) changeIndent(direction, "tab");
  else typeText("\t");
  return indents;
}

/**
 * Whether the selection means whole lines, and not a place for a tab. In an empty paragraph the user is about to type
 * behind one.
 */
function takesLines(direction: IndentDirection, isAtStartOfLine: boolean): boolean {
  const { caret, first } = editorSelection;
  if (first.isCellRange) return true;
  const isAtStart = isAtStartOfLine || isAtStartOfParagraph(first.from);
  if (caret) return isAtStart && (direction < 0 || !isAtEndOfParagraph(caret));
  return paragraphOf(first.from) !== paragraphOf(first.to) || (isAtStart && isAtEndOfParagraph(first.to));
}
