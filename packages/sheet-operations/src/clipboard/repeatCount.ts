import { type RangePath, ShiftAxis, type Span, spanLength, spanOf } from "@zorvy/ranges";
import { sum } from "@zorvy/utils";

/** The number of copies in each direction. Negative if the copies go left or up. */
export interface RepeatCounts {
  readonly x: number;
  readonly y: number;
}

/** Returns the spans of `rows` that a paste includes, without hidden rows. */
export type VisibleRowsFinder = (rows: Span) => readonly Span[];

const allRows: VisibleRowsFinder = (rows) => [rows];

/**
 * Returns how many complete copies fit into the destination, but at least one. A fill also counts an incomplete one.
 */
export function getFillRepeatCount(
  srcPath: RangePath,
  dstPath: RangePath,
  isFill = false,
  shownDstRows = allRows,
  shownSrcRows = shownDstRows,
): RepeatCounts {
  const along = (axis: ShiftAxis, shownSrc: VisibleRowsFinder, shownDst: VisibleRowsFinder) => {
    const [src, dst] = [spanOf(srcPath, axis), spanOf(dstPath, axis)];
    const times = Math.max(countLines(shownDst(dst)) / (countLines(shownSrc(src)) || 1), 1);
    return isFill ? Math.ceil(times) * (dst[0] < src[0] ? -1 : 1) : Math.floor(times);
  };
  return { x: along(ShiftAxis.X, allRows, allRows), y: along(ShiftAxis.Y, shownSrcRows, shownDstRows) };
}

/**
 * Returns the number of copies for data from other programs, which is only repeated if the copies fill the destination
 * exactly.
 */
export function getPasteRepeatCount(srcPath: RangePath, dstPath: RangePath, isFill = false): RepeatCounts {
  const { x, y } = getFillRepeatCount(srcPath, dstPath, isFill);
  const repeats = (axis: ShiftAxis, isWhole: boolean) =>
    !isWhole && (isFill || spanLength(spanOf(dstPath, axis)) % spanLength(spanOf(srcPath, axis)) === 0);
  return { x: repeats(ShiftAxis.X, srcPath[2] < 0) ? x : 1, y: repeats(ShiftAxis.Y, srcPath[1] < 0) ? y : 1 };
}

export function countLines(spans: readonly Span[]): number {
  return sum(spans.map(spanLength));
}
