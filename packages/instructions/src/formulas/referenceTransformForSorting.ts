import type { RangeReference } from "@zorvy/formulas";
import { intersectRanges, limitRangeToGrid, type RangePath, rangeOf } from "@zorvy/ranges";
import { SheetNames } from "./moveReferences.ts";

/**
 * Returns a function that decides how a reference changes when the row of its formula is sorted. It returns `undefined`
 * for references that are adjusted as in a copy: those to the formula's own row and to the sorted cells. All others
 * stay unchanged. Without `sheets`, references with a sheet name count as references to another sheet.
 */
export function referenceTransformForSorting(path: RangePath, sheets = new SheetNames([])) {
  const [top, left, bottom, right] = limitRangeToGrid(rangeOf(path));
  // A running total refers to the row above its own, which isn't part of the sorted range for the first row.
  const sorted = [Math.max(top - 1, 0), left, bottom, right] as const;
  return (reference: RangeReference, row: number): RangeReference | undefined => {
    const [first, , last] = reference.path;
    const isOnSheet = sheets.sheetOf(reference, path[0]) === path[0];
    const follows = isOnSheet && ((first === row && last === row) || intersectRanges(reference.path, sorted));
    return follows ? undefined : reference;
  };
}
