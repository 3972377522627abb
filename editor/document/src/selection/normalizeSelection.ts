import {
  type CursorLike,
  findCommonParent,
  type ModelTreeNode,
  Ordering,
  type Range,
  TableCellIdentity,
  type TableCellNode,
  TableIdentity,
  TableRowIdentity,
} from "@zorvy/zizove";
import { cursorAfter, endOf, startOf } from "../positions/positions.ts";
import { caretRange, compareCursors, rangeBetween } from "../positions/rangeBetween.ts";
import { cellOf, rangesOfRect, rectIncludingMerges } from "../positions/TableRect.ts";

/**
 * Returns the ranges that are selected from `anchor` to `head`: text within a cell, a rectangle between two cells of a
 * table, or a range that includes all of a table if only one end is in it. Between two tables in the same story,
 * returns a caret.
 */
export function normalizeSelection(anchor: CursorLike, head: CursorLike): Range[] {
  const cells = differentCellsOf(anchor, head);
  if (cells) return getRangesBetweenCells(...cells);
  const isInTwoTables = tableExcluding(anchor, head) && tableExcluding(head, anchor);
  if (isInTwoTables && !cellOf(findCommonParent(anchor.node, head.node).parent)) return [caretRange(head)];
  const isBackward = compareCursors(anchor, head) === Ordering.GT;
  const widen = (end: CursorLike, other: CursorLike, isStart: boolean) => {
    const table = tableExcluding(end, other);
    // A selection that ends at the start of a table doesn't include the table.
    if (!table || compareCursors(end, startOf(table)) === Ordering.EQ) return end;
    return isStart ? startOf(table) : cursorAfter(endOf(table).node);
  };
  return [rangeBetween(widen(anchor, head, !isBackward), widen(head, anchor, isBackward))];
}

/** Returns the rectangle between two cells of a table, as one range for each row. */
export function getRangesBetweenCells(first: TableCellNode, second: TableCellNode): Range[] {
  return rangesOfRect(rectIncludingMerges([first, second]));
}

/** Returns the cells of two positions if they are different cells of one table. */
export function differentCellsOf(anchor: CursorLike, head: CursorLike): [TableCellNode, TableCellNode] | undefined {
  const { parent, chainFrom, chainTo } = findCommonParent(anchor.node, head.node);
  if (!TableIdentity.is(parent) && !TableRowIdentity.is(parent)) return undefined;
  return [chainFrom.find(TableCellIdentity.is) as TableCellNode, chainTo.find(TableCellIdentity.is) as TableCellNode];
}

/** Returns the outermost table that contains `position` but not `other`. */
export function tableExcluding(position: CursorLike, other: CursorLike): ModelTreeNode | undefined {
  return findCommonParent(position.node, other.node).chainFrom.find(TableIdentity.is);
}

/** Returns the visible cell next to another one. One of `down` and `right` is 1 or -1, the other is 0. */
export function findNearCell(cell: TableCellNode, down: number, right: number): TableCellNode | undefined {
  const origin = cell.effectiveMeta?.origin;
  return origin?.neighbourAt(down > 0 ? origin.rows : down, right > 0 ? origin.columns : right)?.visibleNode;
}
