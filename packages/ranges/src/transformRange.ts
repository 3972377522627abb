import {
  containsSpan,
  lastRowOrColumn,
  otherAxis,
  ShiftAxis,
  type Span,
  spanLength,
  spanOf,
  withSpan,
} from "./axes.ts";
import { containsRange, intersectRanges, type RangePath, rangeOf } from "./Range.ts";

/** Whether cells are inserted or deleted. The values are those of the instructions in files and messages. */
export const ShiftKind = { Insertion: "ac", Deletion: "dc" } as const;
export type ShiftKind = (typeof ShiftKind)[keyof typeof ShiftKind];

/** An insertion or deletion of cells, and the axis along which the cells after them move. */
export interface CellShift {
  readonly t: ShiftKind;
  readonly path: RangePath;
  readonly md: ShiftAxis;
}

/** The move of a range. */
export interface Move {
  readonly srcPath: RangePath;
  readonly dstPath: RangePath;
}

/** Adjusts a range to a change. Returns the same array if nothing changes, and `null` if all its cells are deleted. */
export type RangeTransform = (path: RangePath) => RangePath | null;

/** Returns the shift that undoes another one. */
export function reverseShift({ t, path, md }: CellShift): CellShift {
  return { t: t === ShiftKind.Insertion ? ShiftKind.Deletion : ShiftKind.Insertion, path, md };
}

/** Returns the cells that a shift deletes or moves. */
export function shiftedRange({ path, md }: CellShift): RangePath {
  return withSpan(path, md, [spanOf(path, md)[0], lastRowOrColumn(md)]);
}

/** Whether a shift would move only some of the rows or columns of a range. */
export function splitsRange(path: RangePath, shift: CellShift): boolean {
  const across = otherAxis(shift.md);
  const meets = path[0] === shift.path[0] && !!intersectRanges(rangeOf(path), rangeOf(shiftedRange(shift)));
  return meets && !containsSpan(spanOf(shift.path, across), spanOf(path, across));
}

/**
 * Moves, extends or shrinks a range with its cells. If the shift would move only a part of it, the range stays, but
 * loses a side that is deleted entirely. Whole rows and columns stay whole.
 */
export function transformRangeForCellShift(path: RangePath, shift: CellShift): RangePath | null {
  const { t, path: band, md } = shift;
  if (path[0] !== band[0]) return path;
  const across = otherAxis(md);
  if (!containsSpan(spanOf(band, across), spanOf(path, across))) {
    return t === ShiftKind.Deletion ? withoutSide(path, band, across) : path;
  }
  const span = shiftSpan(spanOf(path, md), t, spanOf(band, md), lastRowOrColumn(md));
  return span && withSpan(path, md, span);
}

/** Returns `transformRangeForCellShift` for one shift. Faster for many ranges. */
export function rangeTransformForCellShift(shift: CellShift): RangeTransform {
  const { t, path: band, md } = shift;
  const across = otherAxis(md);
  const isOfWholeLines = containsSpan(spanOf(band, across), [0, lastRowOrColumn(across)]);
  if (!isOfWholeLines) return (path) => transformRangeForCellShift(path, shift);
  const [lines, last] = [spanOf(band, md), lastRowOrColumn(md)];
  return (path) => {
    if (path[0] !== band[0]) return path;
    const span = shiftSpan(spanOf(path, md), t, lines, last);
    return span && withSpan(path, md, span);
  };
}

/** Adjusts a span to a shift. A span that reaches the edge of the sheet always continues to reach it. */
function shiftSpan(span: Span, kind: CellShift["t"], band: Span, last: number): Span | null {
  const [start, end] = span;
  const count = spanLength(band);
  if (kind === ShiftKind.Deletion && containsSpan(band, span)) return null;
  if (end < band[0] || (start === 0 && end === last)) return span;
  if (kind === ShiftKind.Insertion) {
    const first = start < band[0] ? start : start + count;
    return first > last ? null : [first, Math.min(end + count, last)];
  }
  const first = start < band[0] ? start : Math.max(start - count, band[0]);
  return [first, end === last && start < last && band[1] < last ? last : Math.max(end - count, band[0] - 1)];
}

/**
 * Returns the transformation for deleting several spans of whole rows at once. `runs` must be sorted and must not
 * touch.
 */
export function transformForDeletedRows(sheet: number, runs: readonly Span[]): RangeTransform {
  const last = lastRowOrColumn(ShiftAxis.Y);
  const totals = [0];
  for (const run of runs) totals.push(totals.at(-1)! + spanLength(run));
  const keptAbove = (row: number) => {
    let [low, high] = [0, runs.length];
    while (low < high) {
      const middle = (low + high) >> 1;
      if (runs[middle]![1] < row) low = middle + 1;
      else high = middle;
    }
    return Math.min(row, runs[low]?.[0] ?? row) - totals[low]!;
  };
  return (path) => {
    const [start, end] = spanOf(path, ShiftAxis.Y);
    if (path[0] !== sheet || (start === 0 && end === last)) return path;
    const reachesEdge = end === last && start < last && runs.at(-1)?.[1] !== last;
    const [top, bottom] = [keptAbove(start), reachesEdge ? last : keptAbove(end + 1) - 1];
    return top > bottom ? null : withSpan(path, ShiftAxis.Y, [top, bottom]);
  };
}

/** Removes the first or last rows or columns of a range along an axis, if `cover` covers them entirely. */
function withoutSide(path: RangePath, cover: RangePath, axis: ShiftAxis): RangePath {
  const across = otherAxis(axis);
  const [start, end] = spanOf(path, axis);
  const [from, to] = spanOf(cover, axis);
  if (to < start || from > end || spanLength([start, end]) > lastRowOrColumn(axis)) return path;
  if (!containsSpan(spanOf(cover, across), spanOf(path, across))) return path;
  if (from <= start) return withSpan(path, axis, [to + 1, end]);
  return to >= end ? withSpan(path, axis, [start, from - 1]) : path;
}

/**
 * Returns a range after cells were cut and pasted. If the cells contain the range, it moves with them. If they cover
 * one of its sides, only that side moves. Otherwise the range stays.
 */
export function transformRangeForCut(path: RangePath, move: Move): RangePath {
  const { srcPath: source, dstPath: target } = move;
  if (path[0] !== source[0] || !intersectRanges(rangeOf(source), rangeOf(path))) return path;
  if (containsRange(rangeOf(source), rangeOf(path))) return carried(path, move);
  const axis = distanceOf(move, ShiftAxis.X) === 0 ? ShiftAxis.Y : ShiftAxis.X;
  const across = otherAxis(axis);
  const span = spanOf(path, axis);
  const isSide = distanceOf(move, across) === 0 && containsSpan(spanOf(source, across), spanOf(path, across));
  if (path[0] !== target[0] || !isSide || spanLength(span) > lastRowOrColumn(axis)) return path;
  return withSpan(path, axis, shiftRangeEdge(span, spanOf(source, axis), distanceOf(move, axis)));
}

function shiftRangeEdge([start, end]: Span, [from, to]: Span, distance: number): Span {
  if (distance > 0) return mirrored(shiftRangeEdge(mirrored([start, end]), mirrored([from, to]), -distance));
  if (from <= start) return [start + distance, end];
  if (to < end) return [start, end];
  const last = Math.max(end + distance, from - 1);
  return [end + distance < start ? start : Math.min(last - (end - from), start), last];
}

/** Adjusts a range when whole rows or columns move. `dstPath` is their final position. */
export function transformRangeForLineMove(path: RangePath, move: Move): RangePath {
  if (path[0] !== move.srcPath[0]) return path;
  const axis = distanceOf(move, ShiftAxis.X) === 0 ? ShiftAxis.Y : ShiftAxis.X;
  const span = spanOf(path, axis);
  if (spanLength(span) > lastRowOrColumn(axis)) return path;
  return withSpan(path, axis, moveLines(span, spanOf(move.srcPath, axis), distanceOf(move, axis)));
}

function moveLines(span: Span, block: Span, distance: number): Span {
  if (distance > 0) return mirrored(moveLines(mirrored(span), mirrored(block), -distance));
  const [start, end] = span;
  const landing = block[0] + distance;
  if (block[1] < start || landing > end) return span;
  if (containsSpan(block, span)) return [start + distance, end + distance];
  if (block[0] <= start) return [start + distance, end];
  const fromOutside = Math.min(spanLength(block), Math.max(block[1] - end, 0));
  return [landing > start ? start : start + spanLength(block), end + fromOutside];
}

/** The rules are written for moves towards the first row or column; other moves are mirrored. */
function mirrored([start, end]: Span): Span {
  return [0 - end, 0 - start];
}

function distanceOf({ srcPath, dstPath }: Move, axis: ShiftAxis): number {
  return spanOf(dstPath, axis)[0] - spanOf(srcPath, axis)[0];
}

function carried(path: RangePath, move: Move): RangePath {
  let moved: RangePath = path[0] === move.dstPath[0] ? path : [move.dstPath[0], ...rangeOf(path)];
  for (const axis of [ShiftAxis.X, ShiftAxis.Y]) {
    const [start, end] = spanOf(path, axis);
    moved = withSpan(moved, axis, [start + distanceOf(move, axis), end + distanceOf(move, axis)]);
  }
  return moved;
}
