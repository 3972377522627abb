import {
  boundingRange,
  containsRange,
  intersectRanges,
  limitRangeToGrid,
  type Move,
  markWholeRowsAndColumns,
  type RangePath,
  type RangeTransform,
  rangeOf,
  subtractRanges,
  transformRangeForCut,
} from "@zorvy/ranges";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { hasContent } from "../instruction/hasContent.ts";

/**
 * Returns how ranges change when cells are cut, whether or not the cells have already been moved. References to the
 * overwritten cells stay. A range that isn't cut completely is extended if its own cells are pasted next to it, and
 * shrinks or grows with its last cells over empty ones.
 */
export function rangeTransformForCut({ worksheet }: SpreadsheetModel, move: Move): RangeTransform {
  const { srcPath, dstPath } = move;
  return (path) => {
    const [sheet] = path;
    if (sheet !== srcPath[0] || !intersectRanges(rangeOf(srcPath), rangeOf(path))) return path;
    if (containsRange(rangeOf(srcPath), rangeOf(path))) return transformRangeForCut(path, move);
    const whole = withPartBeside(path, move);
    if (whole) return whole;
    const next = transformRangeForCut(path, move);
    if (next === path) return next;
    const rangesOf = (...paths: RangePath[]) =>
      paths.filter((other) => other[0] === sheet).map((other) => limitRangeToGrid(rangeOf(other)));
    const gained = subtractRanges(rangesOf(next), rangesOf(path));
    const isGrowing = gained.length > 0;
    const others = isGrowing
      ? subtractRanges(gained, rangesOf(srcPath, dstPath))
      : subtractRanges(rangesOf(path), rangesOf(next, srcPath));
    const areFilled = others.some((range) => hasContent(worksheet[sheet]!.sheetData, range));
    return areFilled === isGrowing ? path : next;
  };
}

/**
 * Returns a range extended by its own cells that were cut and pasted right next to it, as when rows are reordered.
 * `undefined` if that isn't the case.
 */
function withPartBeside(path: RangePath, { srcPath, dstPath }: Move): RangePath | undefined {
  const [sheet] = path;
  const part =
    sheet === srcPath[0] && sheet === dstPath[0] ? intersectRanges(rangeOf(srcPath), rangeOf(path)) : undefined;
  if (!part) return undefined;
  const [from, to, own] = [srcPath, dstPath, path].map((other) => limitRangeToGrid(rangeOf(other)));
  const [down, right] = [to![0] - from![0], to![1] - from![1]];
  const landed = [part[0] + down, part[1] + right, part[2] + down, part[3] + right] as const;
  if (containsRange(own!, landed)) return undefined;
  const whole = boundingRange([own!, landed])!;
  return subtractRanges([whole], [own!, landed]).length ? undefined : [sheet, ...markWholeRowsAndColumns(whole)];
}
