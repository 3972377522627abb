import { formatKindOf } from "@zorvy/formulas";
import { type CellPath, type Range, ShiftAxis } from "@zorvy/ranges";
import { CellKind, type SpreadsheetModel } from "@zorvy/workbook";
import { cellFormatAt } from "../styles/cellFormat.ts";

/** So many lines behind a header show what it stands for. */
const LINES_BEHIND = 10;

/**
 * The first row heads a list if it has texts above other values, or if it has years, dates or running numbers and most
 * rows below don't. So does one that is bold above a plain one. Between a text and its first value there may be blank
 * cells, but no other header. With the axis `X` it is the first column that heads those beside it.
 */
export function hasHeader(model: SpreadsheetModel, sheet: number, range: Range, axis = ShiftAxis.Y): boolean {
  const [top, left, bottom, right] = range;
  const isOfRows = axis === ShiftAxis.Y;
  const count = Math.min(isOfRows ? bottom - top : right - left, LINES_BEHIND);
  if (count < 1) return false;
  const { sheetData } = model.worksheet[sheet]!;
  const behind = ([, row, col]: CellPath, by = 1): CellPath =>
    isOfRows ? [sheet, row + by, col] : [sheet, row, col + by];
  const isText = ([, row, col]: CellPath) => {
    const kind = sheetData.kindAt(row, col);
    return kind >= CellKind.SharedString && kind <= CellKind.InlineString;
  };
  const isBold = (cell: CellPath) => !!cellFormatAt(model, cell).font.b;
  const isBoldAlone = (cell: CellPath) => isBold(cell) && !isBold(behind(cell));
  const header = filledCells(model, sheet, isOfRows ? [top, left, top, right] : [top, left, bottom, left]);
  const others = header.filter((cell) => !isText(cell));
  if (!others.length) {
    const isFilled = ([, row, col]: CellPath) => sheetData.kindAt(row, col) > CellKind.Blank;
    const isAboveOthers = (lines: number) =>
      header.some((cell) => {
        const value = Array.from({ length: lines }, (_, at) => behind(cell, at + 1)).find(isFilled);
        return value && !isText(value);
      });
    if (isAboveOthers(1) || header.some(isBoldAlone)) return true;
    const rest: Range = isOfRows ? [top + 1, left, bottom, right] : [top, left + 1, bottom, right];
    return isAboveOthers(count) && !hasHeader(model, sheet, rest, axis);
  }
  if (others.every(isBoldAlone)) return true;
  const labels = labelsIn(model, others);
  // A single number of the last century is as likely a price.
  if (!labels || (others.length === 1 && sheetData.numberAt(others[0]![1], others[0]![2]) <= 2000)) return false;
  const lines = Array.from({ length: count }, (_, at) => others.map((cell) => behind(cell, at + 1)));
  return lines.filter((line) => labelsIn(model, line) === labels).length * 2 < count;
}

/** What all cells of a line have, if it is rather a label than an amount. */
function labelsIn(model: SpreadsheetModel, line: readonly CellPath[]): "period" | "running number" | undefined {
  const numbers = line.map(([sheet, row, col]) => {
    const { sheetData } = model.worksheet[sheet]!;
    return sheetData.kindAt(row, col) === CellKind.Number ? sheetData.numberAt(row, col) : Number.NaN;
  });
  const isPeriod = (number: number, at: number) => {
    const kind = formatKindOf(cellFormatAt(model, line[at]!).formatCode);
    const isYear = Number.isInteger(number) && number >= 1900 && number <= 2100;
    return kind === "date" || (isYear && (kind === "general" || kind === "number"));
  };
  if (numbers.some(Number.isNaN)) return undefined;
  if (numbers.every(isPeriod)) return "period";
  const countUp = numbers.length > 2 && numbers.every((number, at) => number === numbers[0]! + at);
  return countUp ? "running number" : undefined;
}

/** The cells of a range that have data. */
export function filledCells({ worksheet }: SpreadsheetModel, sheet: number, range: Range): CellPath[] {
  const { sheetData } = worksheet[sheet]!;
  const cells: CellPath[] = [];
  sheetData.walk(range, (row, col) => {
    if (sheetData.kindAt(row, col) > CellKind.Blank || sheetData.formulaAt(row, col)) cells.push([sheet, row, col]);
  });
  return cells;
}
