import { TableIdentity, type TableNode } from "@zorvy/zizove";
import { blockBefore } from "../editing/markers.ts";
import { editorSelection } from "../positions/EditorSelection.ts";
import { isAtStartOfParagraph, paragraphOf } from "../positions/positions.ts";
import { selectedRect } from "../positions/TableRect.ts";

/**
 * Returns the table and row index at which pasted rows are inserted: above the row of the caret or, if the caret is
 * directly after a table with as many columns, at its end.
 */
export function rowPositionAtCaret(columns?: number): { table: TableNode; index: number } | undefined {
  const { caret } = editorSelection;
  const block = caret && isAtStartOfParagraph(caret) ? blockBefore(paragraphOf(caret)) : undefined;
  if (TableIdentity.is(block) && block.meta.colsCount === columns) return { table: block, index: block.meta.rowsCount };
  const rect = selectedRect();
  return rect && { table: rect.table, index: rect.rows[0] };
}
