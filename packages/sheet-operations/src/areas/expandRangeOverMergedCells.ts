import { limitRangeToGrid, type Range, type RangeIndex } from "@zorvy/ranges";
import { isEqual } from "@zorvy/utils";
import type { MergedRange } from "./mergeIndexOf.ts";

export interface HiddenLines {
  readonly hiddenRows?: Pick<ReadonlySet<number>, "has">;
  readonly hiddenColumns?: Pick<ReadonlySet<number>, "has">;
}

/**
 * Extends a range until it no longer cuts any merged range. Only the `edges` with 1 move, in the order top, left,
 * bottom, right. Completely hidden merged ranges are ignored.
 */
export function expandRangeOverMergedCells(
  range: Range,
  merges: RangeIndex<MergedRange>,
  edges: readonly [number, number, number, number],
  { hiddenRows, hiddenColumns }: HiddenLines = {},
): Range {
  const isSeen = ({ range: [top, left, bottom, right] }: MergedRange) =>
    hasVisibleLine(top, bottom, hiddenRows) && hasVisibleLine(left, right, hiddenColumns);
  const crossing = merges.search(range).filter(isSeen);
  const grown = range.map((side, at) => {
    // Whole columns have no top, and whole rows have no left edge.
    if (!edges[at] || side < 0) return side;
    const sides = crossing.map((merge) => merge.range[at]!);
    return at < 2 ? Math.min(side, ...sides) : Math.max(side, ...sides);
  }) as unknown as Range;
  // The new edges can cut other merged ranges.
  return isEqual(grown, range)
    ? range
    : expandRangeOverMergedCells(grown, merges, edges, { hiddenRows, hiddenColumns });
}

function hasVisibleLine(first: number, last: number, hidden: HiddenLines["hiddenRows"]): boolean {
  let line = first;
  while (line <= last && hidden?.has(line)) line++;
  return line <= last;
}

/** Returns the whole merged range for its first cell, and any other range as it is. */
export function normalizeMergedCellPath(range: Range, merges: RangeIndex<MergedRange>): Range {
  const [top, left, bottom, right] = limitRangeToGrid(range);
  const merge = top === bottom && left === right ? merges.at(top, left) : undefined;
  return merge?.range[0] === top && merge.range[1] === left ? merge.range : range;
}
