import { editorSelection } from "../positions/EditorSelection.ts";
import { isAtEndOfParagraph, isAtStartOfParagraph, paragraphOf } from "../positions/positions.ts";
import { cellOf } from "../positions/TableRect.ts";
import { typeText } from "../typing/typeText.ts";
import { changeIndent, findIndentTarget, type IndentDirection } from "./changeIndent.ts";

/** Whether Tab moves to another cell. It doesn't if it indents a list. */
export function tabLeavesCell(): boolean {
  return cellOf(editorSelection.last.head.node) !== undefined && findIndentTarget() === "paragraphs";
}

/**
 * Handles Tab, or Shift+Tab if `direction` is -1, unless it moves to another cell. `isAtStartOfLine` is whether the
 * caret is at the start of a line within its paragraph, which only the layout can tell. Returns whether the key has
 * changed an indent.
 */
export function handleTabKey(direction: IndentDirection, isAtStartOfLine = false): boolean {
  const indents = takesLines(direction, isAtStartOfLine) || findIndentTarget() !== "paragraphs";
  if (indents) changeIndent(direction, "tab");
  else typeText("\t");
  return indents;
}

/**
 * Whether the key indents lines instead of inserting a tab. In an empty paragraph it inserts a tab, because the user is
 * about to type.
 */
function takesLines(direction: IndentDirection, isAtStartOfLine: boolean): boolean {
  const { caret, first } = editorSelection;
  if (first.isCellRange) return true;
  const isAtStart = isAtStartOfLine || isAtStartOfParagraph(first.from);
  if (caret) return isAtStart && (direction < 0 || !isAtEndOfParagraph(caret));
  return paragraphOf(first.from) !== paragraphOf(first.to) || (isAtStart && isAtEndOfParagraph(first.to));
}
