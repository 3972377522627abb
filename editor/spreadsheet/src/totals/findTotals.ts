import { formatKindOf } from "@zorvy/formulas";
import { formulaTextAt } from "@zorvy/instructions";
import { fromA1Text, intersectRanges, lastLine, limitRangeToGrid, type Range, ShiftAxis } from "@zorvy/ranges";
import {
  cellFormatAt,
  growToData,
  hasHeader,
  rowsUnderFilters,
  storedTextAt,
  summedLines,
  withoutTitles,
} from "@zorvy/sheet-operations";
import { CellKind, type SpreadsheetModel } from "@zorvy/workbook";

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

/** So many rows tell whether the first column of a list names them. */
const ROWS_TOLD_BY = 100;

/**
 * The totals of a selection. Under its columns they take its last row if that is empty, or else the first empty one
 * below; at the end of its rows it's the same with columns. An empty row has those of the list above, an empty column
 * those of the list left of it, and a single cell one of them.
 */
export function findTotals(model: SpreadsheetModel, sheet: number, selection: Range): Total[] {
  const worksheet = model.worksheet[sheet]!;
  const used = worksheet.sheetData.usedArea;
  if (!used) return [];
  const isEmpty = (range: Range) => !hasValue(model, sheet, range);
  const [top, left, last, end] = limitRangeToGrid(selection);
  // Whole columns and rows have no end that anybody has chosen, so they end behind the cells that are used.
  const bottom = last === lastLine(ShiftAxis.Y) ? Math.max(top, Math.min(last, used[2] + 1)) : last;
  const right = end === lastLine(ShiftAxis.X) ? Math.max(left, Math.min(end, used[3] + 1)) : end;
  const [isRow, isColumn] = [top === bottom, left === right];
  if ((isRow && isColumn) || ((isRow || isColumn) && isEmpty([top, left, bottom, right]))) {
    const above = isRow && top ? totalsOfList(model, sheet, [top - 1, left, top - 1, right], top) : [];
    const beside = isColumn && left ? totalsOfList(model, sheet, [top, left - 1, bottom, left - 1], 0, left) : [];
    // Below the total of a row comes that of the next one.
    const [, summed = ""] = TOTAL.exec(formulaTextAt(worksheet.sheetData, top - 1, left) ?? "") ?? [];
    const [from, , to] = fromA1Text(summed) ?? [];
    const isBelowTotal = from === top - 1 && to === from;
    return beside.length && (isBelowTotal || !above.length) ? beside : above;
  }
  let row = !isRow && isEmpty([bottom, left, bottom, right]) ? bottom : 0;
  let column = !isColumn && isEmpty([top, right, bottom, right]) ? right : 0;
  const area: Range = [top, left, row ? bottom - 1 : bottom, column ? right - 1 : right];
  if (!row && !column) {
    if (isRow) for (column = right + 1; !isEmpty([top, column, top, column]); ) column++;
    else for (row = bottom + 1; !isEmpty([row, left, row, right]); ) row++;
    // The cells go on to the end of the sheet.
    if (row > lastLine(ShiftAxis.Y) || column > lastLine(ShiftAxis.X)) return [];
  }
  return totalsOf(model, sheet, area, valuesAround(model, sheet, area), row, column);
}

/**
 * The totals of an area in a row below it, a column beside it, or both. They read the amounts that the values of a list
 * have there, and in rows only the last ones without names and dates between them. Whoever asks for the sum of a header
 * gets it.
 */
function totalsOf(model: SpreadsheetModel, sheet: number, area: Range, list: Range, row = 0, column = 0): Total[] {
  const values = intersectRanges(area, list);
  const isOfValues = !!values && hasValue(model, sheet, values, true);
  const [top, left, bottom, right] = isOfValues ? values : area;
  const isOfNames = (at: number) => {
    const line: Range = [list[0], at, list[2], at];
    return hasValue(model, sheet, line) && !hasValue(model, sheet, line, true);
  };
  const totals: Total[] = [];
  const add = (cell: Total["cell"], range: Range) => {
    if (hasValue(model, sheet, range, isOfValues)) totals.push({ cell, range });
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
  const list = valuesAround(model, sheet, cells);
  const area: Range = row ? [list[0], left, bottom, right] : [top, list[1], bottom, right];
  return totalsOf(model, sheet, area, list, row, column).flatMap((total) => sinceTotal(model, sheet, total));
}

/**
 * Reads back to the total of another list, or to where the list's heading stands again, if there is such a place. Right
 * behind totals, it sums up these.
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
  // Forms number their columns between the heading and the first value.
  let head = first - 1;
  while (head > 0 && isNumber(head)) head--;
  const heading = isBelow && head >= 0 && !isNumber(head) ? textAt(head) : "";
  const totals: Range[] = [];
  let numbers: Range | undefined;
  let at = last;
  for (; at >= first; at--) {
    const [row, col] = part(at);
    const [summed] = summedLines({ sheetData }, row, col, at - 1, isBelow ? ShiftAxis.Y : ShiftAxis.X);
    if (summed && numbers) break;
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

/**
 * The values of the list around a range, without what heads its columns and rows. One that is filtered has all rows
 * under the filter: blank ones part nothing there, and are often hidden.
 */
function valuesAround(model: SpreadsheetModel, sheet: number, [top, left, bottom, right]: Range): Range {
  const worksheet = model.worksheet[sheet]!;
  const filtered = rowsUnderFilters(worksheet).find(([first, last]) => first <= bottom && bottom <= last);
  const around = growToData(worksheet, [Math.min(top, filtered?.[0] ?? top), left, bottom, right]);
  const list = withoutTitles(model, sheet, around);
  const first = hasHeader(model, sheet, list) ? list[0] + 1 : list[0];
  const rows: Range = [first, list[1], Math.min(list[2], first + ROWS_TOLD_BY), list[3]];
  return [first, hasHeader(model, sheet, rows, ShiftAxis.X) ? list[1] + 1 : list[1], list[2], list[3]];
}

/** Whether a range has any value, or with `isAmount` a number that is no date. */
function hasValue(model: SpreadsheetModel, sheet: number, range: Range, isAmount = false): boolean {
  const { sheetData } = model.worksheet[sheet]!;
  let isFound = false;
  sheetData.walk(range, (row, column) => {
    const kind = sheetData.kindAt(row, column);
    isFound = !!sheetData.formulaAt(row, column) || (isAmount ? kind === CellKind.Number : kind > CellKind.Blank);
    if (isFound && isAmount) isFound = formatKindOf(cellFormatAt(model, [sheet, row, column]).formatCode) !== "date";
    return isFound;
  });
  return isFound;
}
