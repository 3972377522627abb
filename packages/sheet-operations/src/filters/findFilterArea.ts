import { limitRangeToGrid, type Range } from "@zorvy/ranges";
import type { SpreadsheetModel, WorksheetNode } from "@zorvy/workbook";
import { growToData, hasData } from "../areas/growToData.ts";
import { mergeIndexOf } from "../areas/mergeIndexOf.ts";
import { rangeWithoutTotal } from "../areas/subtotals.ts";
import { readDataRegion } from "../regions/readDataRegion.ts";

/**
 * Returns the range to filter for a selection: the data region around a single cell, the data below a selected header
 * row, or the selection itself. Excludes a title above the data and a total at its end.
 */
export function findFilterArea(model: SpreadsheetModel, sheet: number, selection: Range): Range {
  const worksheet = model.worksheet[sheet]!;
  const range = limitRangeToGrid(selection);
  const [top, left, bottom, right] = mergeIndexOf(worksheet).at(range[0], range[1])?.range ?? range;
  if (range[0] !== range[2]) return selection;
  if (left < range[1] || right < range[3])
    return rangeWithoutTotal(model, sheet, growDownOverData(worksheet, range), range[0]);
  const around = growToData(worksheet, [top, left, bottom, right]);
  const { header, body } = readDataRegion(model, sheet, around);
  return [header ?? body[0], body[1], Math.max(body[2], range[0]), body[3]];
}

/** Extends a range down to the first row without data in its columns. */
function growDownOverData(worksheet: WorksheetNode, [top, left, bottom, right]: Range): Range {
  const { sheetData } = worksheet;
  let last = bottom;
  while (last < (sheetData.usedArea?.[2] ?? -1)) {
    const next: Range = [last + 1, left, last + 1, right];
    const merges = mergeIndexOf(worksheet).search(next);
    const isFilled = merges.some(({ range: [row, col] }) => hasData(sheetData, [row, col, row, col]));
    if (!isFilled && !hasData(sheetData, next)) break;
    last = Math.max(last + 1, ...merges.map(({ range }) => range[2]));
  }
  return [top, left, last, right];
}
