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
  findSummedSpans,
  growToData,
  hasData,
  isTotalLabel,
  readDataRegion,
  rowsUnderFilters,
  storedTextAt,
} from "@zorvy/sheet-operations";
import { CellKind, type Cells, type SpreadsheetModel, type WorksheetNode } from "@zorvy/workbook";

/** The formula of a total to insert, and the cells that it reads. */
export interface Total {
  readonly cell: readonly [row: number, column: number];
  readonly range: Range;
  /** For a grand total: the totals of other data regions. */
  readonly others?: readonly Range[];
}

export const TOTAL_FUNCTIONS = ["SUM", "AVERAGE", "COUNT", "MAX", "MIN"] as const;

/** Matches the formula of a total, and captures its arguments. */
const TOTAL = new RegExp(`^(?:${TOTAL_FUNCTIONS.join("|")})\\((.+)\\)$`);

/**
 * Returns the totals for a selection. Totals of columns go into the last selected row if that is empty, or otherwise
 * into the first empty row below; totals of rows go into a column in the same way. An empty row gets the totals of the
 * data above, an empty column those of the data to its left, and a single cell one of them. A row or column that
 * contains only a label such as "Total" counts as empty.
 */
export function findTotals(model: SpreadsheetModel, sheet: number, selection: Range): Total[] {
  const worksheet = model.worksheet[sheet]!;
  const used = worksheet.sheetData.usedArea;
  if (!used) return [];
  const isEmpty = (range: Range) => !hasValue(model, sheet, range);
  const [top, left, last, end] = limitRangeToGrid(selection);
  // Whole columns and rows end after the used range.
  const bottom = last === lastRowOrColumn(ShiftAxis.Y) ? Math.max(top, Math.min(last, used[2] + 1)) : last;
  const right = end === lastRowOrColumn(ShiftAxis.X) ? Math.max(left, Math.min(end, used[3] + 1)) : end;
  const [isRow, isColumn] = [top === bottom, left === right];
  if ((isRow && isColumn) || ((isRow || isColumn) && isEmpty([top, left, bottom, right]))) {
    const above = isRow && top ? totalsOfList(model, sheet, [top - 1, left, top - 1, right], top) : [];
    const ofRows = isColumn && left ? totalsOfList(model, sheet, [top, left - 1, bottom, left - 1], 0, left) : [];
    // A single amount in its row needs no total.
    const beside = ofRows.filter(({ range, others }) => others || range[1] < range[3]);
    // A cell below the total of a row gets the total of its own row.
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
    // The data reaches the end of the sheet, so there is no space for a total.
    if (row > lastRowOrColumn(ShiftAxis.Y) || column > lastRowOrColumn(ShiftAxis.X)) return [];
  }
  return totalsOf(model, sheet, area, regionAround(model, sheet, area), row, column);
}

/** Extends selected rows by the filtered-out rows next to them, which can't be selected. */
function withFilteredRows(worksheet: WorksheetNode, [top, bottom]: Span): Span {
  const hidden = filteredRows(worksheet, [0, lastRowOrColumn(ShiftAxis.Y)]);
  const above = hidden.find(([, last]) => last === top - 1);
  const below = hidden.find(([first]) => first === bottom + 1);
  return [above?.[0] ?? top, below?.[1] ?? bottom];
}

/**
 * Returns the totals of an area in a row below it, a column next to it, or both. They include the amounts in the values
 * of the data region; for a row, only those after the last column with labels or dates. Text below a numeric or date
 * header, as in a timesheet, doesn't count as labels. If only headers are selected, these are summed up.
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
  const isLabelColumn = (at: number) => {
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
  while (last > left && isLabelColumn(last)) last--;
  let first = last;
  while (first > left && !isLabelColumn(first - 1)) first--;
  for (let at = top; at <= bottom; at++) add([at, column], [at, first, at, last]);
  if (row && totals.length) totals.push({ cell: [row, column], range: [row, first, row, last] });
  return totals;
}

/** Returns the totals of the data region that ends with `cells`, in the row below or the column next to them. */
function totalsOfList(model: SpreadsheetModel, sheet: number, cells: Range, row = 0, column = 0): Total[] {
  const [top, left, bottom, right] = cells;
  const region = regionAround(model, sheet, cells);
  const area: Range = row ? [region.values[0], left, bottom, right] : [top, region.values[1], bottom, right];
  return totalsOf(model, sheet, area, region, row, column).flatMap((total) => limitToLastSection(model, sheet, total));
}

/**
 * Limits a total to the cells after the previous total, or after a repeated header. Directly after other totals, it
 * sums up these. A total followed by taxes or discounts that are calculated from it is included with them.
 */
function limitToLastSection(model: SpreadsheetModel, sheet: number, { cell, range }: Total): Total[] {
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
  // Forms often number their columns between the header and the first value. There may be titles before the header.
  let head = first - 1;
  while (head > 0 && isNumber(head)) head--;
  if (head < 0 || !textAt(head)) for (head = first; head < last && !textAt(head); ) head++;
  const heading = isBelow && !isNumber(head) ? textAt(head) : "";
  const totals: Range[] = [];
  let numbers: Range | undefined;
  let at = last;
  for (; at >= first; at--) {
    const [row, col] = part(at);
    const [summed] = findSummedSpans({ sheetData }, row, col, at - 1, isBelow ? ShiftAxis.Y : ShiftAxis.X);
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

/** Whether a formula in `cells` refers to another cell by its address. */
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
 * Returns the data around a range: the table that contains it, or the data region. A filtered region includes all rows
 * of the filter, because empty rows don't separate data there and are often hidden. A separate column extends up to its
 * header across its empty cells, as long as the rows have data.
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

/** Whether a range has a value other than the label of a total, or with `isAmount` a number that isn't a date. */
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
