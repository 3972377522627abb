import { formatKindOf } from "@zorvy/formulas";
import type { Range } from "@zorvy/ranges";
import { CellKind, type SpreadsheetModel } from "@zorvy/workbook";
import { cellFormatAt } from "../styles/cellFormat.ts";

/** So many rows below a header show what it stands over. */
const ROWS_BELOW = 10;

/** Texts, years, dates, numbers that count up as days do, and bold type are a header where other values are below. */
export function hasHeader(model: SpreadsheetModel, sheet: number, [top, left, bottom, right]: Range): boolean {
  if (top >= bottom) return false;
  const { sheetData } = model.worksheet[sheet]!;
  const isText = (row: number, col: number) =>
    sheetData.kindAt(row, col) >= CellKind.SharedString && sheetData.kindAt(row, col) <= CellKind.InlineString;
  const isBold = (row: number, col: number) => !!cellFormatAt(model, [sheet, row, col]).font.b;
  const isBoldAbove = (col: number) => isBold(top, col) && !isBold(top + 1, col);
  const columns = filledColumns(model, sheet, [top, left, top, right]);
  const others = columns.filter((col) => !isText(top, col));
  if (!others.length) {
    const isAboveOther = (col: number) => sheetData.kindAt(top + 1, col) > CellKind.Blank && !isText(top + 1, col);
    return columns.some((col) => isAboveOther(col) || isBoldAbove(col));
  }
  if (others.every(isBoldAbove)) return true;
  const below = Array.from({ length: Math.min(bottom - top, ROWS_BELOW) }, (_, at) => top + 1 + at);
  const isOfLabels = (row: number) => areLabels(model, sheet, row, others);
  // A single number of the last century is as likely a price.
  const isPrice = others.length === 1 && sheetData.numberAt(top, others[0]!) <= 2000;
  return !isPrice && isOfLabels(top) && below.filter(isOfLabels).length * 2 < below.length;
}

/** Whether the numbers of a row are years or dates, or count up. */
function areLabels(model: SpreadsheetModel, sheet: number, row: number, columns: readonly number[]): boolean {
  const { sheetData } = model.worksheet[sheet]!;
  if (!columns.every((col) => sheetData.kindAt(row, col) === CellKind.Number)) return false;
  const numbers = columns.map((col) => sheetData.numberAt(row, col));
  const countUp = numbers.length > 2 && numbers.every((number, at) => !at || number === numbers[at - 1]! + 1);
  const isPeriod = (number: number, at: number) => {
    const kind = formatKindOf(cellFormatAt(model, [sheet, row, columns[at]!]).formatCode);
    const isYear = Number.isInteger(number) && number >= 1900 && number <= 2100;
    return kind === "date" || (isYear && (kind === "general" || kind === "number"));
  };
  return countUp || numbers.every(isPeriod);
}

/** The columns in which a row has data. */
export function filledColumns({ worksheet }: SpreadsheetModel, sheet: number, [row, left, , right]: Range): number[] {
  const { sheetData } = worksheet[sheet]!;
  return Array.from({ length: right - left + 1 }, (_, at) => left + at).filter(
    (col) => sheetData.kindAt(row, col) > CellKind.Blank || sheetData.formulaAt(row, col),
  );
}
