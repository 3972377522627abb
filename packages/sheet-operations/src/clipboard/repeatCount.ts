import { lengthOf, type RangePath, ShiftAxis, spanOf } from "@zorvy/ranges";
import { sum } from "@zorvy/utils";
import type { Run } from "../lines/runs.ts";

/** How often a source stands side by side, and below itself. Negative where the copies go left or up. */
export interface Repeat {
  readonly x: number;
  readonly y: number;
}

/** Tells which of some rows take part in a paste. */
export type ShownRows = (rows: Run) => readonly Run[];

const allRows: ShownRows = (rows) => [rows];

/** How many whole copies fit into the destination, and at least one. A fill counts a begun one too. */
export function getFillRepeatCount(
  srcPath: RangePath,
  dstPath: RangePath,
  isFill = false,
  shownDstRows = allRows,
  shownSrcRows = shownDstRows,
): Repeat {
  const along = (axis: ShiftAxis, shownSrc: ShownRows, shownDst: ShownRows) => {
    const [src, dst] = [spanOf(srcPath, axis), spanOf(dstPath, axis)];
    const times = Math.max(countLines(shownDst(dst)) / (countLines(shownSrc(src)) || 1), 1);
    return isFill ? Math.ceil(times) * (dst[0] < src[0] ? -1 : 1) : Math.floor(times);
  };
  return { x: along(ShiftAxis.X, allRows, allRows), y: along(ShiftAxis.Y, shownSrcRows, shownDstRows) };
}

/**
 * How often a source is pasted that is repeated only if its copies fill the destination exactly, as data from outside
 * is.
 */
export function getPasteRepeatCount(srcPath: RangePath, dstPath: RangePath, isFill = false): Repeat {
  const { x, y } = getFillRepeatCount(srcPath, dstPath, isFill);
  const repeats = (axis: ShiftAxis, isWhole: boolean) =>
    !isWhole && (isFill || lengthOf(spanOf(dstPath, axis)) % lengthOf(spanOf(srcPath, axis)) === 0);
  return { x: repeats(ShiftAxis.X, srcPath[2] < 0) ? x : 1, y: repeats(ShiftAxis.Y, srcPath[1] < 0) ? y : 1 };
}

export function countLines(runs: readonly Run[]): number {
  return sum(runs.map(lengthOf));
}
