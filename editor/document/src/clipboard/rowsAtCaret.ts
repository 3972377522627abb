import { TableIdentity, type TableNode } from "@zorvy/zizove";
import { blockBefore } from "../editing/pairs.ts";
import { editorSelection } from "../places/EditorSelection.ts";
import { isAtStartOfParagraph, paragraphOf } from "../places/places.ts";
import { selectedRect } from "../places/TableRect.ts";

/** Before which row of a table others go that are pasted: before that of the caret, or to the end where it stands right behind the table. */
export function rowIndexAtCaret(table: TableNode): number | undefined {
  if (table === tableBeforeCaret()) return table.meta.rowsCount;
  const rect = selectedRect();
  return rect?.table === table ? rect.rows[0] : undefined;
}

/** The table that ends right before the caret. */
export function tableBeforeCaret(): TableNode | undefined {
  const { caret } = editorSelection;
  const block = caret && isAtStartOfParagraph(caret) ? blockBefore(paragraphOf(caret)) : undefined;
  return TableIdentity.is(block) ? block : undefined;
}
