import { MAX_COLUMNS, MAX_ROWS, type RangePath } from "./Range.ts";

/**
 * The axis along which cells move when others are inserted or deleted: `X` within their rows, `Y` within their columns.
 */
export enum ShiftAxis {
  X = "X",
  Y = "Y",
}

/** Consecutive rows or columns: the first and the last. */
export type Span = readonly [start: number, end: number];

export function otherAxis(axis: ShiftAxis): ShiftAxis {
  return axis === ShiftAxis.X ? ShiftAxis.Y : ShiftAxis.X;
}

/** Returns the index of the last column of a sheet for `X`, and of its last row for `Y`. */
export function lastRowOrColumn(axis: ShiftAxis): number {
  return (axis === ShiftAxis.X ? MAX_COLUMNS : MAX_ROWS) - 1;
}

/** Returns the columns of a range for `X`, and its rows for `Y`, without -1. */
export function spanOf(path: RangePath, axis: ShiftAxis): Span {
  const span: Span = axis === ShiftAxis.X ? [path[2], path[4]] : [path[1], path[3]];
  return span[0] < 0 ? [0, lastRowOrColumn(axis)] : span;
}

/** Returns the range with other columns or rows, or the same array if they are equal. */
export function withSpan(path: RangePath, axis: ShiftAxis, [start, end]: Span): RangePath {
  const old = spanOf(path, axis);
  if (old[0] === start && old[1] === end) return path;
  return axis === ShiftAxis.X ? [path[0], path[1], start, path[3], end] : [path[0], start, path[2], end, path[4]];
}

export function containsSpan(outer: Span, inner: Span): boolean {
  return outer[0] <= inner[0] && inner[1] <= outer[1];
}

export function spanLength([start, end]: Span): number {
  return end - start + 1;
}
