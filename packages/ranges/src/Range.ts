export const MAX_ROWS = 1_048_576;
export const MAX_COLUMNS = 16_384;

/**
 * A rectangle of cells: zero-based and inclusive. Whole columns have -1 for both rows, and whole rows have -1 for both
 * columns; `limitRangeToGrid` replaces these by real positions.
 */
export type Range = readonly [rowStart: number, colStart: number, rowEnd: number, colEnd: number];

/** A range on the sheet with the index `sheet`. */
export type RangePath = readonly [sheet: number, ...Range];

export type CellPath = readonly [sheet: number, row: number, col: number];

export const WHOLE_SHEET: Range = [-1, -1, -1, -1];

/** Returns the range of a path, without its sheet. */
export function rangeOf(path: RangePath | CellPath): Range {
  return path.length === 3 ? [path[1], path[2], path[1], path[2]] : [path[1], path[2], path[3], path[4]];
}

export function isWholeColumns(range: Range): boolean {
  return range[0] < 0;
}

export function isWholeRows(range: Range): boolean {
  return range[1] < 0;
}

export function isSingleCell([top, left, bottom, right]: Range): boolean {
  return top >= 0 && left >= 0 && top === bottom && left === right;
}

/** Replaces -1 by the first and last row or column of the sheet. */
export function limitRangeToGrid(range: Range): Range {
  const [top, left, bottom, right] = range;
  if (top >= 0 && left >= 0) return range;
  return [Math.max(top, 0), Math.max(left, 0), top < 0 ? MAX_ROWS - 1 : bottom, left < 0 ? MAX_COLUMNS - 1 : right];
}

/** The reverse of `limitRangeToGrid`: writes -1 for a range that covers whole rows or columns. */
export function markWholeRowsAndColumns([top, left, bottom, right]: Range): Range {
  const isTall = top <= 0 && bottom === MAX_ROWS - 1;
  const isWide = left <= 0 && right === MAX_COLUMNS - 1;
  return [isTall ? -1 : top, isWide ? -1 : left, isTall ? -1 : bottom, isWide ? -1 : right];
}

/** Returns the common cells of two ranges, without -1, or `undefined` if there are none. */
export function intersectRanges(first: Range, second: Range): Range | undefined {
  const [a, b] = [limitRangeToGrid(first), limitRangeToGrid(second)];
  const common: Range = [Math.max(a[0], b[0]), Math.max(a[1], b[1]), Math.min(a[2], b[2]), Math.min(a[3], b[3])];
  return common[0] <= common[2] && common[1] <= common[3] ? common : undefined;
}

export function containsRange(outer: Range, inner: Range): boolean {
  const [a, b] = [limitRangeToGrid(outer), limitRangeToGrid(inner)];
  return a[0] <= b[0] && a[1] <= b[1] && a[2] >= b[2] && a[3] >= b[3];
}

export function containsCell(range: Range, row: number, col: number): boolean {
  return containsRange(range, [row, col, row, col]);
}
