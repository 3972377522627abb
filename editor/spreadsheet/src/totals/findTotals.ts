import { extractFormulaPaths, formatKindOf } from "@zorvy/formulas";
import { formulaTextAt } from "@zorvy/instructions";
import {
  containsCell,
  containsRange,
  fromA1Text,
  intersectRanges,
  lastRowOrColumn,
  limitRangeToGrid,
  type Range,
  ShiftAxis,
  type Span,
} from "@zorvy/ranges";
import {
  cellFormatAt,
  type DataRegion,
  filteredRows,
  growToData,
  hasData,
  isTotalLabel,
  readDataRegion,
  rowsUnderFilters,
  storedTextAt,
  summedLines,
} from "@zorvy/sheet-operations";
import { CellKind, type Cells, type SpreadsheetModel, type WorksheetNode } from "@zorvy/workbook";

/** A formula to write, and the cells that it reads. */
export interface Total {
  readonly cell: readonly [row: number, column: number];
  readonly range: Range;
  /** Of a grand total, the totals of further lists. */
  readonly others?: readonly Range[];
}

export const TOTAL_FUNCTIONS = ["SUM", "AVERAGE", "COUNT", "MAX", "MIN"] as const;

/** The formula of a total, and what that reads. */
const TOTAL = new RegExp(`^(?:${TOTAL_FUNCTIONS.join("|")})\\((.+)\\)$`);

/**
 * The totals of a selection. Under its columns they take its last row if that is empty, or else the first empty one
 * below; at the end of its rows it's the same with columns. An empty row has those of the list above, an empty column
 * those of the list left of it, and a single cell one of them. A row or column that is only called "Total" is empty,
 * too.
 */
export function findTotals(model: SpreadsheetModel, sheet: number, selection: Range): Total[] {
  const worksheet = model.worksheet[sheet]!;
  const used = worksheet.sheetData.usedArea;
  if (!used) return [];
  const isEmpty = (range: Range) => !hasValue(model, sheet, range);
  const [top, left, last, end] = limitRangeToGrid(selection);
  // Whole columns and rows have no end that anybody has chosen, so they end behind the cells that are used.
  const bottom = last === lastRowOrColumn(ShiftAxis.Y) ? Math.max(top, Math.min(last, used[2] + 1)) : last;
  const right = end === lastRowOrColumn(ShiftAxis.X) ? Math.max(left, Math.min(end, used[3] + 1)) : end;
  const [isRow, isColumn] = [top === bottom, left === right];
  if ((isRow && isColumn) || ((isRow || isColumn) && isEmpty([top, left, bottom, right]))) {
    const above = isRow && top ? totalsOfList(model, sheet, [top - 1, left, top - 1, right], top) : [];
    const ofRows = isColumn && left ? totalsOfList(model, sheet, [top, left - 1, bottom, left - 1], 0, left) : [];
    // A single amount in its row needs no total.
    const beside = ofRows.filter(({ range, others }) => others || range[1] < range[3]);
    // Below the total of a row comes that of the next one.
    const [, summed = ""] = TOTAL.exec(formulaTextAt(worksheet.sheetData, top - 1, left) ?? "") ?? [];
    const [from, , to] = fromA1Text(summed) ?? [];
    const isBelowTotal = from === top - 1 && to === from;
    return beside.length && (isBelowTotal || !above.length) ? beside : above;
  }
  let row = !isRow && isEmpty([bottom, left, bottom, right]) ? bottom : 0;
  let column = !isColumn && isEmpty([top, right, bottom, right]) ? right : 0;
  const [first, rest] = isRow ? [top, bottom] : withFilteredRows(worksheet, [top, row ? bottom - 1 : bottom]);
  const area: Range = [first, left, rest, column ? right - 1 : right];
  if (!row && !column) {
    if (isRow) for (column = right + 1; !isEmpty([top, column, top, column]); ) column++;
    else for (row = rest + 1; !isEmpty([row, left, row, right]); ) row++;
    // The cells go on to the end of the sheet.
    if (row > lastRowOrColumn(ShiftAxis.Y) || column > lastRowOrColumn(ShiftAxis.X)) return [];
  }
  return totalsOf(model, sheet, area, regionAround(model, sheet, area), row, column);
}

/** Selected rows with the filtered-out ones next to them, which nobody can select. */
function withFilteredRows(worksheet: WorksheetNode, [top, bottom]: Span): Span {
  const hidden = filteredRows(worksheet, [0, lastRowOrColumn(ShiftAxis.Y)]);
  const above = hidden.find(([, last]) => last === top - 1);
  const below = hidden.find(([first]) => first === bottom + 1);
  return [above?.[0] ?? top, below?.[1] ?? bottom];
}

/**
 * The totals of an area in a row below it, a column beside it, or both. They read the amounts that the values of a list
 * have there, and in rows only the last ones without names and dates between them. Texts below a number or a date in
 * the header, as in a timesheet, are no names. Whoever asks for the sum of a header gets it.
 */
function totalsOf(
  model: SpreadsheetModel,
  sheet: number,
  area: Range,
  { header, values: list }: DataRegion,
  row = 0,
  column = 0,
): Total[] {
  const { sheetData } = model.worksheet[sheet]!;
  const values = intersectRanges(area, list);
  const isOfValues = !!values && hasValue(model, sheet, values, true);
  const [top, left, bottom, right] = isOfValues ? values : area;
  const isOfNames = (at: number) => {
    const line: Range = [list[0], at, list[2], at];
    if (header !== undefined && sheetData.kindAt(header, at) === CellKind.Number) return false;
    return hasValue(model, sheet, line) && !hasValue(model, sheet, line, true);
  };
  const totals: Total[] = [];
  const add = (cell: Total["cell"], range: Range) => {
    const isFree = !isTotalLabel(storedTextAt(model, [sheet, ...cell]));
    if (isFree && hasValue(model, sheet, range, isOfValues)) totals.push({ cell, range });
  };
  if (row) for (let at = left; at <= right; at++) add([row, at], [top, at, bottom, at]);
  if (!column) return totals;
  let last = right;
  while (last > left && isOfNames(last)) last--;
  let first = last;
  while (first > left && !isOfNames(first - 1)) first--;
  for (let at = top; at <= bottom; at++) add([at, column], [at, first, at, last]);
  if (row && totals.length) totals.push({ cell: [row, column], range: [row, first, row, last] });
  return totals;
}

/** The totals of the list that ends with some cells, in the row below or the column beside them. */
function totalsOfList(model: SpreadsheetModel, sheet: number, cells: Range, row = 0, column = 0): Total[] {
  const [top, left, bottom, right] = cells;
  const region = regionAround(model, sheet, cells);
  const area: Range = row ? [region.values[0], left, bottom, right] : [top, region.values[1], bottom, right];
  return totalsOf(model, sheet, area, region, row, column).flatMap((total) => sinceTotal(model, sheet, total));
}

/**
 * Reads back to the total of another list, or to where the list's heading stands again, if there is such a place. Right
 * behind totals, it sums up these. A total with taxes or discounts below that are calculated from it counts with them.
 */
function sinceTotal(model: SpreadsheetModel, sheet: number, { cell, range }: Total): Total[] {
  const { sheetData } = model.worksheet[sheet]!;
  const [top, left, bottom, right] = range;
  const isBelow = cell[0] > bottom;
  const part = (from: number, to = from): Range => (isBelow ? [from, left, to, left] : [top, from, top, to]);
  const [first, last] = isBelow ? [top, bottom] : [left, right];
  const isNumber = (line: number) => {
    const [row, col] = part(line);
    return sheetData.kindAt(row, col) === CellKind.Number || !!sheetData.formulaAt(row, col);
  };
  const textAt = (line: number) => storedTextAt(model, [sheet, part(line)[0], part(line)[1]]);
  // Forms number their columns between the heading and the first value. Titles may precede the heading.
  let head = first - 1;
  while (head > 0 && isNumber(head)) head--;
  if (head < 0 || !textAt(head)) for (head = first; head < last && !textAt(head); ) head++;
  const heading = isBelow && !isNumber(head) ? textAt(head) : "";
  const totals: Range[] = [];
  let numbers: Range | undefined;
  let at = last;
  for (; at >= first; at--) {
    const [row, col] = part(at);
    const [summed] = summedLines({ sheetData }, row, col, at - 1, isBelow ? ShiftAxis.Y : ShiftAxis.X);
    if (summed && numbers) {
      if (isReadBy(sheetData, part(at), numbers)) numbers = part(at, last);
      break;
    }
    if (summed) totals.unshift(part(at));
    else if (isNumber(at)) numbers = part(at, last);
    else if (numbers && heading && textAt(at) === heading) {
      numbers = part(Math.min(at + first - head, last), last);
      break;
    }
    if (summed) at = summed[0];
  }
  const [total, ...others] = totals;
  if (!total) return numbers ? [{ cell, range: at < first ? range : numbers }] : [];
  return others.length && !numbers ? [{ cell, range: total, others }] : [];
}

/** Whether a formula in some cells reads another cell by its address. */
function isReadBy(sheetData: Cells, [row, col]: Range, cells: Range): boolean {
  let isRead = false;
  sheetData.walk(cells, (at, column) => {
    const references = extractFormulaPaths(formulaTextAt(sheetData, at, column) ?? "");
    isRead = references.some((reference) => {
      return (
        reference.kind === "range" && reference.isCell && !reference.reference && containsCell(reference.path, row, col)
      );
    });
    return isRead;
  });
  return isRead;
}

/**
 * The list around a range: the table that contains it, or the data region. A filtered list has all rows under the
 * filter: empty ones separate nothing there, and are often hidden. A column apart from others goes up to its header
 * across its empty cells, as long as the rows have data.
 */
function regionAround(model: SpreadsheetModel, sheet: number, [top, left, bottom, right]: Range): DataRegion {
  const worksheet = model.worksheet[sheet]!;
  const tables = worksheet.tableParts.tablePart.map(({ table }) => fromA1Text(table?.ref ?? ""));
  const table = tables.find((range) => range && containsRange(range, [top, left, bottom, right]));
  if (table) return readDataRegion(model, sheet, table);
  const filtered = rowsUnderFilters(worksheet).find(([first, last]) => first <= bottom && bottom <= last);
  const around = growToData(worksheet, [Math.min(top, filtered?.[0] ?? top), left, bottom, right]);
  const { sheetData } = worksheet;
  let [first, column, last, end] = around;
  const isNumber = (row: number) => sheetData.kindAt(row, column) === CellKind.Number;
  const hasRow = (row: number) => row >= 0 && hasData(sheetData, [row, 0, row, lastRowOrColumn(ShiftAxis.X)]);
  for (let row = first - 1; column === end && isNumber(first) && hasRow(row); row--)
    if (sheetData.kindAt(row, column) > CellKind.Blank) first = row;
  return readDataRegion(model, sheet, [first, column, last, end]);
}

/** Whether a range has any value but the name of a total, or with `isAmount` a number that is no date. */
function hasValue(model: SpreadsheetModel, sheet: number, range: Range, isAmount = false): boolean {
  const { sheetData } = model.worksheet[sheet]!;
  let isFound = false;
  sheetData.walk(range, (row, column) => {
    const kind = sheetData.kindAt(row, column);
    isFound = !!sheetData.formulaAt(row, column) || (isAmount ? kind === CellKind.Number : kind > CellKind.Blank);
    if (isFound && !isAmount) isFound = !isTotalLabel(storedTextAt(model, [sheet, row, column]));
    if (isFound && isAmount) isFound = formatKindOf(cellFormatAt(model, [sheet, row, column]).formatCode) !== "date";
    return isFound;
  });
  return isFound;
}
