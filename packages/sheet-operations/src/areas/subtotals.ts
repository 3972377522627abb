import { extractFormulaPaths, shiftFormulaRelative } from "@zorvy/formulas";
import { fromA1Text, type Range, type Span } from "@zorvy/ranges";
import type { Cells, FormulaNode, SpreadsheetModel } from "@zorvy/workbook";
import { hasTotalLabel } from "./totalLines.ts";

/** Rows at the end of a data region that are searched for its total, because lines such as taxes can follow it. */
const MAX_SEARCHED_ROWS = 10;

const ADDRESS = /[A-Z]\$?\d/i;

/**
 * Returns a data region without the total at its end and the rows after it. Keeps rows down to `keptTo`, and subtotals.
 */
export function rangeWithoutTotal(model: SpreadsheetModel, sheet: number, range: Range, keptTo = range[0]): Range {
  const [top, left, last, right] = range;
  const subtotals = subtotalsIn(model, sheet, range);
  const isTotal = (row: number) =>
    subtotals.some((total) => total.row === row) || hasTotalLabel(model, sheet, [row, left, row, right]);
  // A grand total isn't above the rows that it sums up.
  const lastOfGroup = subtotals.findLast(({ summed }) => summed && summed[0] > subtotals[0]!.row)?.row ?? top;
  let bottom = last;
  for (let row = last; row > Math.max(keptTo, last - MAX_SEARCHED_ROWS, lastOfGroup); row--) {
    if (isTotal(row)) bottom = row - 1;
  }
  return [top, left, bottom, right];
}

/** Returns the groups of rows that can be sorted, without the subtotals between them. */
export function findSubtotalGroups(model: SpreadsheetModel, sheet: number, range: Range): Span[] {
  const [top, , bottom] = range;
  const subtotals = subtotalsIn(model, sheet, range);
  const rows = new Set(subtotals.map(({ row }) => row));
  const bounds = subtotals.flatMap(({ row, summed = [row, row] }) => [row, row + 1, summed[0], summed[1] + 1]);
  const starts = [...new Set([top, ...bounds])].filter((row) => row >= top && row <= bottom).sort((a, b) => a - b);
  return starts
    .map((start, at): Span => [start, (starts[at + 1] ?? bottom + 1) - 1])
    .filter(([start]) => !rows.has(start));
}

interface Subtotal {
  readonly row: number;
  /** The adjacent rows that the subtotal sums up. `undefined` if its formula refers to single cells. */
  readonly summed?: Span;
}

/**
 * Returns the rows of a range that sum up other rows of it, in order. A label isn't sufficient, because statistics call
 * many rows "Total".
 */
function subtotalsIn(model: SpreadsheetModel, sheet: number, [top, left, bottom, right]: Range): Subtotal[] {
  const subtotals: Subtotal[] = [];
  const { sheetData } = model.worksheet[sheet]!;
  sheetData.walkFormulas((row, col, formula) => {
    if (row < top || row > bottom || col < left || col > right) return;
    const { v_: text = "" } = formula;
    // Most formulas of a long table only refer to their own row. Parsing all of them would take seconds.
    if (!ADDRESS.test(text.replaceAll(`${row + 1}`, ""))) return;
    const isNamed = hasTotalLabel(model, sheet, [row, left, row, right]);
    if (!isNamed && !(text.includes(":") && (text.includes(`${row}`) || text.includes(`${row + 2}`)))) return;
    const read = extractFormulaPaths(text).flatMap((reference) => {
      if (reference.kind !== "range" || reference.reference !== undefined || reference.workbook !== undefined)
        return [];
      const [first, from, last, to] = reference.path;
      const isOfOthers = from <= col && col <= to && (last < row || first > row);
      return isOfOthers ? [{ isCell: reference.isCell, rows: [first, last] as const }] : [];
    });
    const summed = read.find(({ isCell, rows: [first, last] }) => !isCell && (last === row - 1 || first === row + 1));
    if (read.length && (isNamed || summed) && !continuesBelow(sheetData, row, col, formula))
      subtotals.push({ row, summed: summed?.rows });
  });
  return subtotals.sort((a, b) => a.row - b.row);
}

/** Whether a formula continues in the next rows, like running totals. */
function continuesBelow(cells: Cells, row: number, col: number, { t, ref, v_: text = "" }: FormulaNode): boolean {
  const shared = t === "shared" ? fromA1Text(ref ?? "") : undefined;
  if (shared) return shared[0] < shared[2];
  return [row - 1, row + 1].some(
    (next) => next >= 0 && cells.formulaAt(next, col)?.v_ === shiftFormulaRelative(text, [row, col], [next, col]),
  );
}
