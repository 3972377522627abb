import { extractFormulaPaths } from "@zorvy/formulas";
import { formulaTextAt } from "@zorvy/instructions";
import { type Range, ShiftAxis, type Span, spanOf } from "@zorvy/ranges";
import { CellKind, type SpreadsheetModel, textOfRichText, type WorksheetNode } from "@zorvy/workbook";

/** How the names of totals begin, in all languages of the program. */
const TOTAL = /^\s*(итого|всего|(grand |sub-?)?total|(genel |ara )?toplam|барлығы|жиыны)(?!\p{L})/iu;

export function isTotalLabel(text: string): boolean {
  return TOTAL.test(text);
}

/**
 * The rows, or for `X` the columns, that a cell sums up or the like: those that its formula reads in its own column, up to a
 * given one. Nothing where it doesn't end with that.
 */
export function summedLines(
  { sheetData }: Pick<WorksheetNode, "sheetData">,
  row: number,
  col: number,
  last: number,
  axis = ShiftAxis.Y,
): Span[] {
  const text = formulaTextAt(sheetData, row, col);
  if (!text?.includes(":")) return [];
  const own = axis === ShiftAxis.Y ? col : row;
  return extractFormulaPaths(text).flatMap((reference): Span[] => {
    if (reference.kind !== "range" || reference.reference !== undefined || reference.workbook !== undefined) return [];
    const path = [0, ...reference.path] as const;
    const lines = spanOf(path, axis);
    const across = spanOf(path, axis === ShiftAxis.Y ? ShiftAxis.X : ShiftAxis.Y);
    return lines[1] === last && lines[0] < last && across[0] <= own && own <= across[1] ? [lines] : [];
  });
}

/** So many rows at the end of a list are looked at for its total: taxes and the like may follow that. */
const MOST_TOTALS = 10;

/** A list without the total at its end, and what comes after that. Rows down to `keptTo` stay. */
export function withoutTotals(model: SpreadsheetModel, sheet: number, range: Range, keptTo = range[0]): Range {
  const [top, left, , right] = range;
  let [, , bottom] = range;
  for (let row = bottom; row > Math.max(keptTo, range[2] - MOST_TOTALS); row--) {
    if (endsWithTotal(model, sheet, [top, left, row, right])) bottom = row - 1;
  }
  return [top, left, bottom, right];
}

/** Whether the last row of a range sums up those above it, and so is none of the list. */
export function endsWithTotal({ worksheet, sst }: SpreadsheetModel, sheet: number, range: Range): boolean {
  const own = worksheet[sheet]!;
  const { sheetData } = own;
  const [top, left, bottom, right] = range;
  let isTotal = false;
  let isFirst = true;
  sheetData.walk([bottom, left, bottom, right], (row, col) => {
    if (sheetData.isBareAt(row, col)) return false;
    const text = sheetData.kindAt(row, col) === CellKind.SharedString ? sst.si.at(sheetData.numberAt(row, col)) : "";
    const isLabel = isFirst && isTotalLabel(textOfRichText(text ?? ""));
    isFirst = false;
    return (isTotal = isLabel || (row > top && summedLines(own, row, col, row - 1).length > 0));
  });
  return isTotal;
}
