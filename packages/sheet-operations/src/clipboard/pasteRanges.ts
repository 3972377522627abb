import { intersectRanges, type RangePath, rangeOf, ShiftAxis, spanOf, withSpan } from "@zorvy/ranges";
import { isEqual, ok, type Result } from "@zorvy/utils";
import { type Refusal, refuse } from "../context/refuse.ts";

/**
 * Returns the copied ranges in the order in which they are joined when pasted. Returns `undefined` unless all of them
 * have the same columns, or the same rows.
 */
export function orderAlignedRanges(paths: readonly RangePath[]): readonly RangePath[] | undefined {
  for (const axis of [ShiftAxis.Y, ShiftAxis.X]) {
    const sorted = paths.toSorted((one, other) => spanOf(one, axis)[0] - spanOf(other, axis)[0]);
    const areApart = sorted.every((path, at) => !at || spanOf(path, axis)[0] > spanOf(sorted[at - 1]!, axis)[1]);
    if (areApart && areAligned(paths, axis)) return sorted;
  }
  return undefined;
}

function areAligned(paths: readonly RangePath[], axis: ShiftAxis): boolean {
  const across = axis === ShiftAxis.Y ? ShiftAxis.X : ShiftAxis.Y;
  return paths.every((path) => isEqual(spanOf(path, across), spanOf(paths[0]!, across)));
}

/**
 * Pastes ranges of the same rows or columns next to each other, and returns the range that they fill. A single range
 * can be repeated in the destination.
 */
export function pasteRanges(
  paths: readonly RangePath[],
  dstPath: RangePath,
  paste: (srcPath: RangePath, dstPath: RangePath) => Result<RangePath, Refusal>,
): Result<RangePath, Refusal> {
  const [first, second] = paths;
  if (!second) return paste(first!, dstPath);
  const axis = areAligned(paths, ShiftAxis.Y) ? ShiftAxis.Y : ShiftAxis.X;
  const [row, col] = [spanOf(dstPath, ShiftAxis.Y)[0], spanOf(dstPath, ShiftAxis.X)[0]];
  let filled: RangePath | undefined;
  for (const path of paths) {
    const next = filled ? spanOf(filled, axis)[1] + 1 : axis === ShiftAxis.Y ? row : col;
    const pasted = paste(path, withSpan([dstPath[0], row, col, row, col], axis, [next, next]));
    if (!pasted.ok) return pasted;
    filled = filled
      ? withSpan(filled, axis, [spanOf(filled, axis)[0], spanOf(pasted.payload, axis)[1]])
      : pasted.payload;
  }
  // Pasting the first ranges would have changed those that are copied later.
  const isOverSource = paths.some((path) => path[0] === filled![0] && intersectRanges(rangeOf(path), rangeOf(filled!)));
  return isOverSource ? refuse("selections-overlap") : ok(filled!);
}
