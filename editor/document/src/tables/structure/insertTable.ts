import {
  ParagraphIdentity,
  ParagraphNode,
  type Snapshot,
  TableCellNode,
  TableIdentity,
  TableNode,
  TableRowNode,
} from "@zorvy/zizove";
import { command } from "../../editing/command.ts";
import { adjacentBlock, blockBefore } from "../../editing/markers.ts";
import { edit } from "../../editing/TrackingSwitch.ts";
import { beginParagraphOutside } from "../../fields/leaveFieldsAt.ts";
import { createOwnStyles } from "../../instructions/snapshots.ts";
import { leaveList } from "../../lists/leaveList.ts";
import { isListItem } from "../../lists/listDefinitions.ts";
import { availableWidth } from "../../positions/availableWidth.ts";
import { editorSelection } from "../../positions/EditorSelection.ts";
import { isAtEndOfParagraph, isAtStartOfParagraph, paragraphOf, startOf } from "../../positions/positions.ts";
import { importStyle } from "../../styles/importStyle.ts";
import { typingProps } from "../../typing/insertion.ts";
import { findSplitNode, insertParagraphMark } from "../../typing/insertParagraphMark.ts";
import { CELL_MARGIN, MIN_COLUMN_WIDTH } from "./grid.ts";

/**
 * Inserts an empty table with borders after the selection, as wide as the text, and moves the caret into it. Text typed
 * there gets the formatting from the caret, but not its character style, such as that of a link.
 */
export const insertTable = command({ actionName: "insertTable" }, (rows: number, columns: number): TableNode => {
  editorSelection.setCaret(editorSelection.last.to);
  const { styleId, ...rPr } = typingProps();
  const next = prepareTablePosition();
  const width = Math.max(MIN_COLUMN_WIDTH, availableWidth(next) / columns);
  const tblPr = newTableProperties(width * columns);
  const table = TableNode.new({ grid: Array(columns).fill(width), styles: { ownStyles: { tblPr } } });
  for (let index = 0; index < rows; index++) {
    const row = new TableRowNode().appendTo(table);
    for (let column = 0; column < columns; column++) {
      row.append(new TableCellNode().append(ParagraphNode.new({ tail: createOwnStyles({ rPr }) })));
    }
  }
  edit().addToElement(next, table, "prev");
  editorSelection.setCaret(startOf(table));
  return table;
});

/**
 * Prepares the position for a table at the caret, and returns the paragraph to insert it before. A paragraph added for
 * this isn't a list item, because that would change the following numbers.
 */
function prepareTablePosition(): ParagraphNode {
  const caret = editorSelection.caret!;
  const paragraph = paragraphOf(caret);
  const isAtStart = isAtStartOfParagraph(caret);
  const following = adjacentBlock(paragraph, "nextSibling");
  const next = isAtStart ? paragraph : isAtEndOfParagraph(caret) ? following : undefined;
  // In files, two tables without a paragraph between them would be joined.
  const isFree = ParagraphIdentity.is(next) && !TableIdentity.is(blockBefore(next));
  if (isFree) return beginParagraphOutside(next.firstChild!) ?? next;
  const second = beginParagraphOutside(findSplitNode(caret)) ?? insertParagraphMark()!;
  const added = isAtStart ? (blockBefore(second) as ParagraphNode) : second;
  if (isListItem(added)) leaveList([added]);
  return second;
}

/** Returns the formatting of a new table, within a command. */
export function newTableProperties(width: number, margin: number = CELL_MARGIN): Snapshot {
  const style = importStyle("table", "Table Grid")!;
  const side = { w: margin, type: "dxa" };
  const isUsual = margin === CELL_MARGIN && style.getTableStyle("tblCellMar.start");
  return {
    styleId: style.styleId,
    tblW: { w: width, type: "dxa" },
    tblCellMar: isUsual ? undefined : { start: side, end: side },
  };
}
