import {
  containsRange,
  limitRangeToGrid,
  type Move,
  type RangePath,
  type RangeTransform,
  rangeOf,
  subtractRanges,
  transformRangeForCut,
} from "@zorvy/ranges";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { hasContent } from "../instruction/hasContent.ts";

/**
 * What becomes of ranges when cells are cut, whether or not these have left their place yet. A range that reads only some of them is that of
 * a list. It reaches as far as their new place if nothing else lies in between, and only gives up what they replace.
 */
export function cutTransform({ worksheet }: SpreadsheetModel, move: Move): RangeTransform {
  const { srcPath, dstPath } = move;
  return (path) => {
    const moved = transformRangeForCut(path, move);
    const [sheet] = path;
    const isCut = sheet === srcPath[0] && containsRange(rangeOf(srcPath), rangeOf(path));
    if (!moved || moved === path || isCut) return moved;
    const rangesOf = (...paths: RangePath[]) =>
      paths.filter((other) => other[0] === sheet).map((other) => limitRangeToGrid(rangeOf(other)));
    const gained = subtractRanges(rangesOf(moved), rangesOf(path));
    const isGrowing = gained.length > 0;
    const others = isGrowing
      ? subtractRanges(gained, rangesOf(srcPath, dstPath))
      : subtractRanges(rangesOf(path), rangesOf(moved, srcPath));
    const areFilled = others.some((range) => hasContent(worksheet[sheet]!.sheetData, range));
    return areFilled === isGrowing ? path : moved;
  };
}
