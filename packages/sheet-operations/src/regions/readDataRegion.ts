import { type Range, ShiftAxis } from "@zorvy/ranges";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { withoutTotals } from "../areas/subtotals.ts";
import { storedTextAt } from "../values/storedTextAt.ts";
import { filledCells, hasHeader } from "./hasHeader.ts";

/** How many rows of titles a data region may have. More of them are rather data with gaps. */
const MAX_TITLES = 3;

/** How many rows tell whether the first column names them. */
const COMPARED_ROWS = 100;

/** The parts of a data region, from above. Titles may precede the header. */
export interface DataRegion {
  /** The row that names the columns, or `undefined`. */
  readonly header: number | undefined;
  /** All rows below the header, or all if there is none. */
  readonly rows: Range;
  /** `rows` without the totals at their end. Its last row precedes its first one if there is nothing else. */
  readonly body: Range;
  /** `rows` without the column that names them, if there is one. */
  readonly values: Range;
}

export function readDataRegion(model: SpreadsheetModel, sheet: number, range: Range): DataRegion {
  const [top, left, bottom, right] = range;
  const header = findHeader(model, sheet, range);
  const first = header === undefined ? top : header + 1;
  return {
    header,
    rows: [first, left, bottom, right],
    // Not every caller needs these, and the totals of a region with many formulas take a while.
    get body(): Range {
      return [first, left, withoutTotals(model, sheet, range)[2], right];
    },
    get values(): Range {
      const compared: Range = [first, left, Math.min(bottom, first + COMPARED_ROWS), right];
      return [first, hasHeader(model, sheet, compared, ShiftAxis.X) ? left + 1 : left, bottom, right];
    },
  };
}

/**
 * The header row may be below titles. These fill fewer columns than the row below them: a title alone in its row, a
 * note with its value, or a heading of several columns. One column may have no name, as when it was typed next to the
 * others. Forms number their columns below the names; then the row of numbers is the header.
 */
function findHeader(model: SpreadsheetModel, sheet: number, range: Range): number | undefined {
  const [top, left, bottom, right] = range;
  const columnsAt = (row: number) => filledCells(model, sheet, [row, left, row, right]).map(([, , col]) => col);
  const textAt = (row: number, col: number) => storedTextAt(model, [sheet, row, col]);
  for (let row = top + 1; row <= Math.min(top + MAX_TITLES, bottom); row++) {
    const columns = columnsAt(row);
    const countsUp = columns.length > 2 && columns.every((col, at) => textAt(row, col) === `${at + 1}`);
    // Amounts may count up by chance, but no names.
    if (countsUp && columns.some((col) => Number.isNaN(Number(textAt(row + 1, col))))) return row;
  }
  // The corner above the names of the rows may be empty, and headings may reach down over several rows.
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
