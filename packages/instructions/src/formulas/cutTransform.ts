import {
  boundingRange,
  containsRange,
  intersectRanges,
  limitRangeToGrid,
  type Move,
  openRange,
  type RangePath,
  type RangeTransform,
  rangeOf,
  subtractRanges,
  transformRangeForCut,
} from "@zorvy/ranges";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { hasContent } from "../instruction/hasContent.ts";

/**
 * What becomes of ranges when cells are cut, whether or not these have left their place yet. What reads the cells that
 * they replace goes on reading those places. A list that doesn't go along takes in its own cells that land beside it,
 * and follows the last ones over blank cells.
 */
export function cutTransform({ worksheet }: SpreadsheetModel, move: Move): RangeTransform {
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

/** A list with those of its cells that are cut and land right beside it, as reordered rows do. */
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
  return subtractRanges([whole], [own!, landed]).length ? undefined : [sheet, ...openRange(whole)];
}
