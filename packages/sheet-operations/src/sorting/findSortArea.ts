import {
  type CellPath,
  fromA1Text,
  intersectRanges,
  isSingleCell,
  isWholeColumns,
  limitRangeToGrid,
  MAX_COLUMNS,
  MAX_ROWS,
  type Range,
  type RangePath,
  rangeOf,
  type Span,
} from "@zorvy/ranges";
import type { SpreadsheetModel, WorksheetNode } from "@zorvy/workbook";
import { growToAdjacentData, growToData, hasData } from "../areas/growToData.ts";
import { mergeIndexOf } from "../areas/mergeIndexOf.ts";
import { findSubtotalGroups, rangeWithoutTotal } from "../areas/subtotals.ts";
import { dataRowsOfTable, tablesAndPivotTablesOf } from "../areas/tablesAndPivotTablesOf.ts";
import type { FilterLocation } from "../filters/autoFilter.ts";
import { readDataRegion } from "../regions/readDataRegion.ts";
import { findWholeFilterRange } from "../tables/extendTables.ts";
import { requireSortable } from "./requireSortable.ts";
import type { Sorting } from "./sortRows.ts";

/** Maximum number of header rows above the data. */
const MAX_HEADER_ROWS = 3;

/**
 * Returns the rows to sort for a selection: the data of the filter or table that contains the active cell or is next to
 * it, else the selected rows, or the data region around a single cell or a whole column. Includes adjacent columns, but
 * no titles, headers and totals. A single cell in a group with a subtotal selects that group. Returns `undefined` if
 * there is no data, or only a total.
 */
export function findSortArea(
  model: SpreadsheetModel,
  selection: RangePath,
  [sheet, row, col]: CellPath,
): Pick<Sorting, "area" | "place"> | undefined {
  const worksheet = model.worksheet[sheet]!;
  const selected = limitRangeToGrid(rangeOf(selection));
  const isCell = isSingleCell(selected);
  const at = ([top, left, bottom, right]: Range, place?: FilterLocation) => {
    const isInList = isCell && row >= top;
    const groups = isInList ? findSubtotalGroups(model, sheet, [top, left, bottom, right]) : [[top, bottom] as const];
    const rows = groups.find(([first, last]) => first <= last && (!isInList || (first <= row && row <= last)));
    return rows && { area: [sheet, rows[0], left, rows[1], right] as const, place };
  };
  // Selecting a whole column means all rows of its data region, not only that column.
  const isColumn = isWholeColumns(rangeOf(selection));
  const chosen = isColumn ? tallestDataRegion(worksheet, col) : ([row, col, row, col] as const);
  if (!chosen) return undefined;
  const isMeant = (list: Range) => !!intersectRanges(list, [chosen[0], col, chosen[2], col]);
  for (const { ref, body, place } of findFiltersAndTables(model, sheet)) {
    const list = growSideways(model, sheet, body);
    if (isMeant([ref[0], list[1], ref[2], list[3]])) return at(list, place);
  }
  const around = () => (isCell ? growToData(worksheet, selected) : growSideways(model, sheet, selected));
  const [top, , bottom] = chosen;
  const [first, last] = isColumn ? regionColumns(model, sheet, [top, selected[1], bottom, selected[3]]) : [];
  const area = isColumn ? intersectRanges(chosen, [top, first!, bottom, last!]) : around();
  const filled = area && withoutBlankEnds(worksheet, area);
  if (!filled) return undefined;
  return at(readDataRegion(model, sheet, filled).body);
}

/** Returns the ranges of the sheet's filter and its tables, with the rows that can be sorted. */
function findFiltersAndTables(
  model: SpreadsheetModel,
  sheet: number,
): { ref: Range; body: Range; place: FilterLocation }[] {
  const { tableParts } = model.worksheet[sheet]!;
  const filtered = findWholeFilterRange(model, sheet);
  const tables = tableParts.tablePart.flatMap(({ table }, tableIndex) => {
    const ref = fromA1Text(table?.ref ?? "");
    return table && ref ? [{ ref, body: dataRowsOfTable(table), place: { sheet, tableIndex } }] : [];
  });
  if (!filtered) return tables;
  return [
    { ref: filtered, body: withoutFirstRow(rangeWithoutTotal(model, sheet, filtered)), place: { sheet } },
    ...tables,
  ];
}

/**
 * Adds all adjacent columns to some rows, so that sorting keeps the rows together. Ends at an empty column, a table, a
 * column that can't be sorted with them, or the next data region.
 */
function growSideways(model: SpreadsheetModel, sheet: number, [top, left, bottom, right]: Range): Range {
  const { sheetData } = model.worksheet[sheet]!;
  const tables = tablesAndPivotTablesOf(model, sheet).filter(({ path }) => {
    return !intersectRanges(rangeOf(path), [top, left, bottom, right]);
  });
  const goesAlong = (col: number, first: number, last: number) =>
    hasData(sheetData, [top, col, bottom, col]) &&
    !tables.some(({ path }) => intersectRanges(rangeOf(path), [top, col, bottom, col])) &&
    requireSortable(model, [sheet, top, first, bottom, last]).ok;
  const [start, end] = regionColumns(model, sheet, [top, left, bottom, right]);
  let [first, last] = [left, right];
  while (first > start && goesAlong(first - 1, first - 1, last)) first--;
  while (last < end && goesAlong(last + 1, first, last + 1)) last++;
  return [top, first, bottom, last];
}

/**
 * Returns the columns that may belong to the rows of a range. The last one is an unnamed column with notes if another
 * data region begins after it. An unnamed column within a data region looks the same, so this only applies if the range
 * has several columns.
 */
function regionColumns(model: SpreadsheetModel, sheet: number, range: Range): Span {
  const [, left, , right] = range;
  const isEnd = (col: number, next: number) => right > left && separatesRegions(model, sheet, range, col, next);
  return [isEnd(left - 1, left - 2) ? left - 1 : 0, isEnd(right + 1, right + 2) ? right + 1 : MAX_COLUMNS - 1];
}

/**
 * Whether a column next to some rows only contains notes: it has no name and few values, and another data region begins
 * after it, with two named columns, one of them with a value in each row. Without such a region, the next columns could
 * contain further notes, which have to be sorted with their rows.
 */
function separatesRegions(model: SpreadsheetModel, sheet: number, range: Range, col: number, next: number): boolean {
  if (Math.min(col, next) < 0 || Math.max(col, next) >= MAX_COLUMNS) return false;
  const worksheet = model.worksheet[sheet]!;
  const first = readDataRegion(model, sheet, range).rows[0];
  const [, left, bottom, right] = range;
  let top = first;
  while (top > Math.max(first - MAX_HEADER_ROWS, 0) && hasData(worksheet.sheetData, [top - 1, left, top - 1, right]))
    top--;
  const isNamed = (col: number) => {
    const names: Range = [top, col, first - 1, col];
    return top < first && (hasData(worksheet.sheetData, names) || mergeIndexOf(worksheet).intersects(names));
  };
  const afterNext = next + (next - col);
  if (isNamed(col) || !isNamed(next) || afterNext < 0 || !isNamed(afterNext)) return false;
  const countIn = (col: number) => {
    let [count, last] = [0, first];
    worksheet.sheetData.walk([first, col, bottom, col], (row) => {
      if (!worksheet.sheetData.isFormatOnlyAt(row, col)) [count, last] = [count + 1, row];
    });
    return { count, isComplete: count > 1 && count === last - first + 1 };
  };
  return countIn(col).count * 2 < bottom - first + 1 && [next, afterNext].some((at) => countIn(at).isComplete);
}

/** Returns the tallest data region in a column, because titles and totals can be separated from it. */
function tallestDataRegion(worksheet: WorksheetNode, col: number): Range | undefined {
  let tallest: Range | undefined;
  let last = -1;
  worksheet.sheetData.walk([0, col, MAX_ROWS - 1, col], (row) => {
    if (worksheet.sheetData.isFormatOnlyAt(row, col) || row <= last) return;
    const list = growToAdjacentData(worksheet.sheetData, [row, col, row, col]);
    last = list[2];
    if (!tallest || list[2] - list[0] > tallest[2] - tallest[0]) tallest = list;
  });
  return tallest;
}

/** Returns the range from the first row with data to the last used one, or `undefined` for an empty range. */
function withoutBlankEnds({ sheetData }: WorksheetNode, [top, left, bottom, right]: Range): Range | undefined {
  const last = Math.min(bottom, sheetData.usedArea?.[2] ?? -1);
  let range: Range | undefined;
  sheetData.walk([top, left, last, right], (row, col) => {
    if (!sheetData.isFormatOnlyAt(row, col)) range = [row, left, last, right];
    return !!range;
  });
  return range;
}

function withoutFirstRow([top, left, bottom, right]: Range): Range {
  return [top + 1, left, bottom, right];
}
