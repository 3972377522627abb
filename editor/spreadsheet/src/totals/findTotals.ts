import { formatKindOf } from "@zorvy/formulas";
import { containsCell, lastLine, limitRangeToGrid, type Range, ShiftAxis } from "@zorvy/ranges";
import {
  cellFormatAt,
  growToData,
  hasHeader,
  rowsUnderFilters,
  summedLines,
  withoutTitles,
} from "@zorvy/sheet-operations";
import { CellKind, type Cells, type SpreadsheetModel } from "@zorvy/workbook";

/** A formula to write, and the cells that it reads. */
export interface Total {
  readonly cell: readonly [row: number, column: number];
  readonly range: Range;
  /** Of a grand total, the totals of further lists. */
  readonly others?: readonly Range[];
}

/** So many rows tell whether the first column of a list names them. */
const ROWS_TOLD_BY = 100;

/**
 * The totals of a selection. Years, dates and running numbers that head a list are no part of them, as they aren't
 * where it is sorted, and neither are names.
 */
export function findTotals(model: SpreadsheetModel, sheet: number, selection: Range): Total[] {
  const worksheet = model.worksheet[sheet]!;
  const grandTotals = grandTotalsOf(model, sheet, selection);
  if (grandTotals.length) return grandTotals;
  const totals = totalsOf(model, sheet, selection);
  if (!totals.length) return totals;
  const [top, first, bottom, end] = valuesAround(model, sheet, totals[0]!.range);
  const rows: Range = [top, first, Math.min(bottom, top + ROWS_TOLD_BY), end];
  const left = hasHeader(model, sheet, rows, ShiftAxis.X) ? first + 1 : first;
  const isOfTotals = (range: Range) => totals.some(({ cell }) => containsCell(range, ...cell));
  const ofValues = totals.flatMap(({ cell, range: [start, from, end, to] }): Total[] => {
    const isBelow = cell[0] > end;
    if (isBelow ? from < left : start < top) return [];
    const range: Range = isBelow
      ? [Math.max(start, top), from, end, to]
      : [start, behindDates(model, sheet, [start, Math.max(from, left), end, to]), end, to];
    const isOfNumbers = range[0] <= end && range[1] <= to && hasNumbers(worksheet.sheetData, range);
    return isOfNumbers || isOfTotals(range) ? [{ cell, range }] : [];
  });
  // Whoever asks for the sum of a header gets it.
  return ofValues.length ? ofValues : totals;
}

/** The list that a range lies in, without what heads it. */
function valuesAround(model: SpreadsheetModel, sheet: number, range: Range): Range {
  const list = withoutTitles(model, sheet, growToData(model.worksheet[sheet]!, range));
  return hasHeader(model, sheet, list) ? [list[0] + 1, list[1], list[2], list[3]] : list;
}

/** The column from which on a row has amounts: a date, and what stands before it, is none. */
function behindDates(model: SpreadsheetModel, sheet: number, [row, left, , right]: Range): number {
  const isDate = (column: number) => formatKindOf(cellFormatAt(model, [sheet, row, column]).formatCode) === "date";
  let column = right;
  while (column > left && !isDate(column - 1)) column--;
  return isDate(right) ? left : column;
}

/** In an empty row right below the total of a list, the totals of all lists above it are summed up. */
function grandTotalsOf(model: SpreadsheetModel, sheet: number, selection: Range): Total[] {
  const { sheetData } = model.worksheet[sheet]!;
  const [row, left, last, right] = limitRangeToGrid(selection);
  if (row !== last || !row || !sheetData.usedArea) return [];
  const [top] = valuesAround(model, sheet, [row - 1, left, row - 1, left]);
  const found: Total[] = [];
  for (let column = left; column <= Math.min(right, sheetData.usedArea[3]); column++) {
    if (isNumber(sheetData, row, column)) return [];
    const [range, ...others] = totalsAbove(sheetData, [row, column], top);
    if (range && others.length) found.push({ cell: [row, column], range, others });
  }
  return found;
}

/** The totals above a cell, if the one right above it is one and they have all numbers. */
function totalsAbove(cells: Cells, [row, column]: Total["cell"], top: number): Range[] {
  const totals: Range[] = [];
  for (let at = row - 1; at >= top; ) {
    const summed = summedLines({ sheetData: cells }, at, column, at - 1);
    if (summed.length) {
      totals.unshift([at, column, at, column]);
      at = Math.min(...summed.map(([first]) => first)) - 1;
    } else if (isNumber(cells, at, column) || !totals.length) return [];
    else at--;
  }
  return totals;
}

/**
 * Where totals of a selection go, and what they read. Under its columns they take its last row if that is empty, or
 * else the first empty one below; at the end of its rows it's the same with columns. For a lone cell, they read what
 * lies above or left of it, for an empty row what lies above, and for an empty column what lies left.
 */
function totalsOf(model: SpreadsheetModel, sheet: number, selection: Range): Total[] {
  const cells = model.worksheet[sheet]!.sheetData;
  const [top, left, last, right] = limitRangeToGrid(selection);
  const used = cells.usedArea;
  if (!used) return [];
  if (top === last && left === right) return totalOfNeighbours(model, sheet, [top, left]);
  const isEmpty = (range: Range) => {
    let isFound = false;
    cells.walk(
      range,
      (row, column) => (isFound = cells.kindAt(row, column) > CellKind.Blank || !!cells.formulaAt(row, column)),
    );
    return !isFound;
  };
  // Whole columns and rows have no end that anybody has chosen, so they end with the cells that are used.
  const [isTall, isWide] = [last === lastLine(ShiftAxis.Y), right === lastLine(ShiftAxis.X)];
  const bottom = isTall ? Math.min(last, Math.max(used[2], top)) : last;
  const end = isWide ? Math.min(right, Math.max(used[3], left)) : right;
  const isOneRow = top === last;
  if ((isOneRow ? !isWide : left === right && !isTall) && isEmpty([top, left, last, right])) {
    const found: Total[] = [];
    const axis = isOneRow ? ShiftAxis.Y : ShiftAxis.X;
    const list = listBefore(model, sheet, [top, left, last, right], axis);
    for (let row = top; row <= last; row++) {
      for (let column = left; column <= right; column++) {
        const range = numbersBefore(model, sheet, [row, column], axis, list);
        if (range) found.push({ cell: [row, column], range });
      }
    }
    return found;
  }
  const hasEmptyRow = last > used[2] || (last > top && isEmpty([last, left, last, right]));
  const hasEmptyColumn = right > used[3] || (right > left && isEmpty([top, right, last, right]));
  const totals: Total[] = [];
  const under = (row: number, lastRow: number, lastColumn: number) => {
    for (let column = left; column <= lastColumn; column++) {
      const range: Range = [top, column, lastRow, column];
      if (!isEmpty(range)) totals.push({ cell: [row, column], range });
    }
  };
  const beside = (column: number, lastRow: number, lastColumn: number) => {
    for (let row = top; row <= lastRow; row++) {
      const range: Range = [row, left, row, lastColumn];
      if (!isEmpty(range)) totals.push({ cell: [row, column], range });
    }
  };
  if (!hasEmptyRow && !hasEmptyColumn) {
    let next = (isOneRow ? end : bottom) + 1;
    while (!isEmpty(isOneRow ? [top, next, last, next] : [next, left, next, right])) next++;
    // The cells go on to the end of the sheet.
    if (next > lastLine(isOneRow ? ShiftAxis.X : ShiftAxis.Y)) return [];
    if (isOneRow) beside(next, last, end);
    else under(next, bottom, end);
    return totals;
  }
  const [dataBottom, dataEnd] = [
    hasEmptyRow ? Math.min(last - 1, bottom) : bottom,
    hasEmptyColumn ? Math.min(right - 1, end) : end,
  ];
  const [totalRow, totalColumn] = [
    isTall ? Math.min(last, used[2] + 1) : last,
    isWide ? Math.min(right, used[3] + 1) : right,
  ];
  if (hasEmptyRow) under(totalRow, dataBottom, dataEnd);
  if (hasEmptyColumn) beside(totalColumn, dataBottom, dataEnd);
  if (hasEmptyRow && hasEmptyColumn && totals.length) {
    totals.push({ cell: [totalRow, totalColumn], range: [totalRow, left, totalRow, dataEnd] });
  }
  return totals;
}

/** The numbers above a cell, or else left of it. Below the total of a row comes that of the next one. */
function totalOfNeighbours(model: SpreadsheetModel, sheet: number, cell: Total["cell"]): Total[] {
  const [row, column] = cell;
  const numbers = (axis: ShiftAxis) =>
    numbersBefore(model, sheet, cell, axis, listBefore(model, sheet, [...cell, ...cell], axis));
  const [above, beside] = [numbers(ShiftAxis.Y), numbers(ShiftAxis.X)];
  const { sheetData } = model.worksheet[sheet]!;
  const isBelowTotal = !!above && summedLines({ sheetData }, row - 1, column, column - 1, ShiftAxis.X).length > 0;
  const range = isBelowTotal ? (beside ?? above) : (above ?? beside);
  return range ? [{ cell, range }] : [];
}

/**
 * The numbers of the list above a cell, or with the axis `X` left of it. There may be gaps between them. The next list
 * may begin right behind the total of another one, which isn't summed up again.
 */
function numbersBefore(
  model: SpreadsheetModel,
  sheet: number,
  [row, column]: Total["cell"],
  axis: ShiftAxis,
  list: Range | undefined,
): Range | undefined {
  if (!list) return undefined;
  const isAbove = axis === ShiftAxis.Y;
  const [top, left, bottom] = list;
  const end = (isAbove ? row : column) - 1;
  const { sheetData } = model.worksheet[sheet]!;
  const cellAt = (line: number) => (isAbove ? ([line, column] as const) : ([row, line] as const));
  let first: number | undefined;
  for (let line = end; line >= Math.min(isAbove ? top : left, end); line--) {
    const cell = cellAt(line);
    if (isNumber(sheetData, ...cell)) {
      if (summedLines({ sheetData }, ...cell, line - 1, axis).length) break;
      first = line;
    }
    // Names and units stand beside the numbers.
    else if (!isAbove && !hasNumbers(sheetData, [top, line, bottom, line])) break;
  }
  if (first === undefined) return undefined;
  return isAbove ? [first, column, end, column] : [row, first, row, end];
}

/**
 * The list that ends right above some cells, or with the axis `X` left of them. One that is filtered has all rows under
 * the filter: blank ones part nothing there, and are often hidden.
 */
function listBefore(model: SpreadsheetModel, sheet: number, range: Range, axis: ShiftAxis): Range | undefined {
  const [top, left, bottom, right] = range;
  if (axis === ShiftAxis.X) return left ? valuesAround(model, sheet, [top, left - 1, bottom, left - 1]) : undefined;
  if (!top) return undefined;
  const [start, ...rest] = valuesAround(model, sheet, [top - 1, left, top - 1, right]);
  const filtered = rowsUnderFilters(model.worksheet[sheet]!).find(([first, last]) => first < top && top <= last + 1);
  return [Math.min(start, filtered?.[0] ?? start), ...rest];
}

function hasNumbers(cells: Cells, range: Range): boolean {
  let isFound = false;
  cells.walk(range, (row, column) => (isFound = isNumber(cells, row, column)));
  return isFound;
}

function isNumber(cells: Cells, row: number, column: number): boolean {
  return row >= 0 && column >= 0 && (cells.kindAt(row, column) === CellKind.Number || !!cells.formulaAt(row, column));
}
