import type { RangeReference } from "@zorvy/formulas";
import { intersectRanges, limitRangeToGrid, type RangePath, rangeOf } from "@zorvy/ranges";
import { SheetNames } from "./moveReferences.ts";

/**
 * What a reference becomes once the formula in a row is sorted into another one. Nothing where it reads as in a copy:
 * those to its own row and to the sorted cells do. All others stay, as their cells do. Without the names of the sheets,
 * one that names a sheet is taken for one to another sheet.
 */
export function readInSorting(path: RangePath, sheets = new SheetNames([])) {
  const [top, left, bottom, right] = limitRangeToGrid(rangeOf(path));
  // A running balance reads the row above its own, which for the first one is no sorted row.
  const sorted = [Math.max(top - 1, 0), left, bottom, right] as const;
  return (reference: RangeReference, row: number): RangeReference | undefined => {
    const [first, , last] = reference.path;
    const isOnSheet = sheets.sheetOf(reference, path[0]) === path[0];
    const follows = isOnSheet && ((first === row && last === row) || intersectRanges(reference.path, sorted));
    return follows ? undefined : reference;
  };
}
