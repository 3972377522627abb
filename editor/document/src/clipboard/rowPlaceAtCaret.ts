import { TableIdentity, type TableNode } from "@zorvy/zizove";
import { blockBefore } from "../editing/pairs.ts";
import { editorSelection } from "../places/EditorSelection.ts";
import { isAtStartOfParagraph, paragraphOf } from "../places/places.ts";
import { selectedRect } from "../places/TableRect.ts";

/**
 * Before which row of which table whole rows go that are pasted: before that of the caret. Right behind a table with as
 * many columns they go to its end.
 */
export function rowPlaceAtCaret(columns?: number): { table: TableNode; index: number } | undefined {
  const { caret } = editorSelection;
  const block = caret && isAtStartOfParagraph(caret) ? blockBefore(paragraphOf(caret)) : undefined;
  if (TableIdentity.is(block) && block.meta.colsCount === columns) return { table: block, index: block.meta.rowsCount };
  const rect = selectedRect();
  return rect && { table: rect.table, index: rect.rows[0] };
}
