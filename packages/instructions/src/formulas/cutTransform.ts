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
 * What becomes of ranges when cells are cut, whether or not these have left their place yet. A list that doesn't go along with them loses only
 * what they replace, and no blank cells. It reaches as far as their new place if nothing else lies in between.
 */
export function cutTransform({ worksheet }: SpreadsheetModel, move: Move): RangeTransform {
  const { srcPath, dstPath } = move;
  return (path) => {
    const moved = transformRangeForCut(path, move);
    const [sheet] = path;
    const isCut = sheet === srcPath[0] && containsRange(rangeOf(srcPath), rangeOf(path));
    if (moved === path || isCut || isOneCell(path)) return moved;
    const rangesOf = (...paths: RangePath[]) =>
      paths.filter((other) => other[0] === sheet).map((other) => limitRangeToGrid(rangeOf(other)));
    const next = moved ? rangesOf(moved) : [];
    const gained = subtractRanges(next, rangesOf(path));
    const isGrowing = gained.length > 0;
    const others = isGrowing
      ? subtractRanges(gained, rangesOf(srcPath, dstPath))
      : subtractRanges(rangesOf(path), [...next, ...rangesOf(srcPath)]);
    const areFilled = others.some((range) => hasContent(worksheet[sheet]!.sheetData, range));
    return areFilled === isGrowing ? path : moved;
  };
}

function isOneCell([, top, left, bottom, right]: RangePath): boolean {
  return top === bottom && left === right && top >= 0 && left >= 0;
}
