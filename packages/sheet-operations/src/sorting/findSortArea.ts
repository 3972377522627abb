import {
  type CellPath,
  fromA1Text,
  intersectRanges,
  isOneCell,
  isWholeColumns,
  limitRangeToGrid,
  MAX_COLUMNS,
  MAX_ROWS,
  type Range,
  type RangePath,
  rangeOf,
} from "@zorvy/ranges";
import { isEqual } from "@zorvy/utils";
import type { SpreadsheetModel, WorksheetNode } from "@zorvy/workbook";
import { growToData, hasData } from "../areas/growToData.ts";
import { groupsIn, withoutTotals } from "../areas/subtotals.ts";
import { bodyOfTable } from "../areas/tablesAndPivotTablesOf.ts";
import type { FilterPlace } from "../filters/autoFilter.ts";
import { hasHeader } from "../filters/hasHeader.ts";
import { withoutTitles } from "../filters/withoutTitles.ts";
import { requireSortable } from "./requireSortable.ts";
import type { Sorting } from "./sortRows.ts";

/**
 * The rows that the user means: those of the filter or the table that the active cell is in, else the selected ones
 * with all that stands beside them, and for a single cell or whole columns all data around them. Titles, headers and
 * totals stay out. A single cell in a group with a subtotal means that group. Nothing where there is no data, or just a
 * total.
 */
export function findSortArea(
  model: SpreadsheetModel,
  selection: RangePath,
  [sheet, row, col]: CellPath,
): Pick<Sorting, "area" | "place"> | undefined {
  const worksheet = model.worksheet[sheet]!;
  const selected = limitRangeToGrid(rangeOf(selection));
  const isCell = isOneCell(selected);
  const at = ([top, left, bottom, right]: Range, place?: FilterPlace) => {
    const isInList = isCell && row >= top;
    const groups = isInList ? groupsIn(model, sheet, [top, left, bottom, right]) : [[top, bottom] as const];
    const rows = groups.find(([first, last]) => first <= last && (!isInList || (first <= row && row <= last)));
    return rows && { area: [sheet, rows[0], left, rows[1], right] as const, place };
  };
  // Whoever selects a column by its header hardly wants to tear it from its rows.
  const isColumn = isWholeColumns(rangeOf(selection));
  const chosen = isColumn ? tallestList(worksheet, col) : ([row, col, row, col] as const);
  if (!chosen) return undefined;
  const isMeant = (list: Range) => !!intersectRanges(list, [chosen[0], col, chosen[2], col]);
  const filter = fromA1Text(worksheet.autoFilter.ref ?? "");
  if (filter) {
    const [top, , bottom] = limitRangeToGrid(filter);
    const own = withoutFirstRow(withoutTotals(model, sheet, limitRangeToGrid(filter)));
    const list = growSideways(model, sheet, own);
    const isOwn = isEqual(list, own);
    if (isMeant([top, list[1], bottom, list[3]])) return at(list, isOwn ? { sheet } : undefined);
  }
  const tables = worksheet.tableParts.tablePart;
  const tableIndex = tables.findIndex(({ table }) => isMeant(fromA1Text(table?.ref ?? "") ?? [-2, -2, -2, -2]));
  if (tableIndex >= 0) return at(bodyOfTable(tables[tableIndex]!.table!), { sheet, tableIndex });

  const around = () => (isCell ? growToData(worksheet, selected) : growSideways(model, sheet, selected));
  const area = isColumn ? chosen : around();
  const filled = area && withoutBlankEnds(worksheet, area);
  if (!filled) return undefined;
  const range = withoutTitles(model, sheet, withoutTotals(model, sheet, filled));
  return at(hasHeader(model, sheet, range) ? withoutFirstRow(range) : range);
}

/**
 * The same rows with all columns up to a blank one, or one that can't be sorted with them, so that a sorting doesn't
 * tear them.
 */
function growSideways(model: SpreadsheetModel, sheet: number, [top, left, bottom, right]: Range): Range {
  const { sheetData } = model.worksheet[sheet]!;
  const goesAlong = (col: number, first: number, last: number) =>
    hasData(sheetData, [top, col, bottom, col]) && requireSortable(model, [sheet, top, first, bottom, last]).ok;
  let [first, last] = [left, right];
  while (first > 0 && goesAlong(first - 1, first - 1, last)) first--;
  while (last < MAX_COLUMNS - 1 && goesAlong(last + 1, first, last + 1)) last++;
  return [top, first, bottom, last];
}

/** Of the lists that have data in a column. Titles and totals may stand apart from it. */
function tallestList(worksheet: WorksheetNode, col: number): Range | undefined {
  let tallest: Range | undefined;
  let last = -1;
  worksheet.sheetData.walk([0, col, MAX_ROWS - 1, col], (row) => {
    if (worksheet.sheetData.isBareAt(row, col) || row <= last) return;
    const list = growToData(worksheet, [row, col, row, col]);
    last = list[2];
    if (!tallest || list[2] - list[0] > tallest[2] - tallest[0]) tallest = list;
  });
  return tallest;
}

/** From the first row with data to the last one that is used. Nothing for a blank range. */
function withoutBlankEnds({ sheetData }: WorksheetNode, [top, left, bottom, right]: Range): Range | undefined {
  const last = Math.min(bottom, sheetData.usedArea?.[2] ?? -1);
  let range: Range | undefined;
  sheetData.walk([top, left, last, right], (row, col) => {
    if (!sheetData.isBareAt(row, col)) range = [row, left, last, right];
    return !!range;
  });
  return range;
}

function withoutFirstRow([top, left, bottom, right]: Range): Range {
  return [top + 1, left, bottom, right];
}
