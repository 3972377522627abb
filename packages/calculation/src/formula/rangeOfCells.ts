import { MAX_COLUMNS, MAX_ROWS, type Range } from "@zorvy/ranges";
import type { CellsNode } from "./FormulaNode.ts";

/**
 * Returns the range of a reference, relative to a cell. With `wraps`, relative references beyond the edge of the sheet
 * continue at the opposite edge; otherwise, `undefined` is returned for them.
 */
export function rangeOfCells(node: CellsNode, row: number, column: number, wraps: boolean): Range | undefined {
  const { isTopRelative, isLeftRelative, isBottomRelative, isRightRelative } = node;
  let top = isTopRelative ? node.top + row : node.top;
  let left = isLeftRelative ? node.left + column : node.left;
  let bottom = isBottomRelative ? node.bottom + row : node.bottom;
  let right = isRightRelative ? node.right + column : node.right;
  if ((isTopRelative && !isWithin(top, MAX_ROWS)) || (isBottomRelative && !isWithin(bottom, MAX_ROWS))) {
    if (!wraps) return undefined;
    [top, bottom] = [(top + MAX_ROWS) % MAX_ROWS, (bottom + MAX_ROWS) % MAX_ROWS];
  }
  if ((isLeftRelative && !isWithin(left, MAX_COLUMNS)) || (isRightRelative && !isWithin(right, MAX_COLUMNS))) {
    if (!wraps) return undefined;
    [left, right] = [(left + MAX_COLUMNS) % MAX_COLUMNS, (right + MAX_COLUMNS) % MAX_COLUMNS];
  }
  // In a copy of `A$5:A1`, the relative end can be before the absolute one.
  if (top > bottom) [top, bottom] = [bottom, top];
  return left > right ? [top, right, bottom, left] : [top, left, bottom, right];
}

function isWithin(line: number, count: number): boolean {
  return line >= 0 && line < count;
}
