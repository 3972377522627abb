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
import { behind, endOf, startOf } from "../places/places.ts";
import { caretRange, comparePlaces, rangeBetween } from "../places/rangeBetween.ts";
import { cellOf, rangesOfRect, rectAround } from "../places/TableRect.ts";

/**
 * What is selected from one place to another. Within a cell it is text, from cell to cell a rectangle, and a table that
 * only one of the two stands in is selected whole. Between two tables nothing is selected.
 */
export function normalizeSelection(anchor: CursorLike, head: CursorLike): Range[] {
  const cells = cellsBetween(anchor, head);
  if (cells) return getRangesBetweenCells(...cells);
  const isInTwoTables = tableApartFrom(anchor, head) && tableApartFrom(head, anchor);
  if (isInTwoTables && !cellOf(findCommonParent(anchor.node, head.node).parent)) return [caretRange(head)];
  const isBackward = comparePlaces(anchor, head) === Ordering.GT;
  const widen = (end: CursorLike, other: CursorLike, isStart: boolean) => {
    const table = tableApartFrom(end, other);
    // What ends where a table begins has nothing of it.
    if (!table || comparePlaces(end, startOf(table)) === Ordering.EQ) return end;
    return isStart ? startOf(table) : behind(endOf(table).node);
  };
  return [rangeBetween(widen(anchor, head, !isBackward), widen(head, anchor, isBackward))];
}

/** The rectangle that two cells of a table span, as one range for each row. */
export function getRangesBetweenCells(first: TableCellNode, second: TableCellNode): Range[] {
  return rangesOfRect(rectAround([first, second]));
}

/** The cells of two places, where these are different cells of one table. */
export function cellsBetween(anchor: CursorLike, head: CursorLike): [TableCellNode, TableCellNode] | undefined {
  const { parent, chainFrom, chainTo } = findCommonParent(anchor.node, head.node);
  if (!TableIdentity.is(parent) && !TableRowIdentity.is(parent)) return undefined;
  return [chainFrom.find(TableCellIdentity.is) as TableCellNode, chainTo.find(TableCellIdentity.is) as TableCellNode];
}

/** The outermost table that a place stands in, and another one doesn't. */
export function tableApartFrom(place: CursorLike, other: CursorLike): ModelTreeNode | undefined {
  return findCommonParent(place.node, other.node).chainFrom.find(TableIdentity.is);
}

/** The cell that shows beside another one: one of the two steps is 1 or -1. */
export function findNearCell(cell: TableCellNode, down: number, right: number): TableCellNode | undefined {
  const origin = cell.effectiveMeta?.origin;
  return origin?.beside(down > 0 ? origin.rows : down, right > 0 ? origin.columns : right)?.visibleNode;
}
