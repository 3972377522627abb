import { type Range, ShiftAxis } from "@zorvy/ranges";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { rangeWithoutTotal } from "../areas/subtotals.ts";
import { storedTextAt } from "../values/storedTextAt.ts";
import { filledCells, hasHeader } from "./hasHeader.ts";

/** Maximum number of title rows above a header row. More rows are probably data with gaps. */
const MAX_TITLES = 3;

/** Number of rows that are searched to decide whether the first column contains their names. */
const COMPARED_ROWS = 100;

/** The parts of a data region, from top to bottom. There can be titles above the header row. */
export interface DataRegion {
  /** The header row, or `undefined`. */
  readonly header: number | undefined;
  /** All rows below the header row, or the whole region without one. */
  readonly rows: Range;
  /** `rows` without the totals at their end. If nothing else remains, the last row is before the first one. */
  readonly body: Range;
  /** `rows` without the column that contains their names, if there is one. */
  readonly values: Range;
}

export function readDataRegion(model: SpreadsheetModel, sheet: number, range: Range): DataRegion {
  const [top, left, bottom, right] = range;
  const header = findHeader(model, sheet, range);
  const first = header === undefined ? top : header + 1;
  return {
    header,
    rows: [first, left, bottom, right],
    // Calculated on demand, because finding the totals of a region with many formulas is slow.
    get body(): Range {
      return [first, left, rangeWithoutTotal(model, sheet, range)[2], right];
    },
    get values(): Range {
      const compared: Range = [first, left, Math.min(bottom, first + COMPARED_ROWS), right];
      return [first, hasHeader(model, sheet, compared, ShiftAxis.X) ? left + 1 : left, bottom, right];
    },
  };
}

/**
 * Finds the header row, which may be below titles. Titles fill fewer columns than the row below them: a single title, a
 * note with its value, or a heading over several columns. One column may have no name, for example if it was added next
 * to the others. Forms number their columns below the names, and then the row of numbers is the header row.
 */
function findHeader(model: SpreadsheetModel, sheet: number, range: Range): number | undefined {
  const [top, left, bottom, right] = range;
  const columnsAt = (row: number) => filledCells(model, sheet, [row, left, row, right]).map(([, , col]) => col);
  const textAt = (row: number, col: number) => storedTextAt(model, [sheet, row, col]);
  for (let row = top + 1; row <= Math.min(top + MAX_TITLES, bottom); row++) {
    const columns = columnsAt(row);
    const countsUp = columns.length > 2 && columns.every((col, at) => textAt(row, col) === `${at + 1}`);
    // Amounts can form a series by chance, but names can't.
    if (countsUp && columns.some((col) => Number.isNaN(Number(textAt(row + 1, col))))) return row;
  }
  // The corner above the row names may be empty, and headings can extend over several rows.
  const named = new Set([left]);
  for (let row = top; row <= Math.min(top + MAX_TITLES, bottom); row++) {
    const columns = columnsAt(row);
    for (const col of columns) named.add(col);
    const nameless = columnsAt(row + 1).filter((col) => !named.has(col)).length;
    if (columns.length < 2 || nameless > 1) continue;
    if (hasHeader(model, sheet, [row, left, bottom, right])) return row;
    if (!nameless) break;
  }
  return hasHeader(model, sheet, range) ? top : undefined;
}
