import { formatKindOf } from "@zorvy/formulas";
import { type CellPath, type Range, ShiftAxis } from "@zorvy/ranges";
import { CellKind, type SpreadsheetModel } from "@zorvy/workbook";
import { cellFormatAt } from "../styles/cellFormat.ts";

/** Number of rows or columns after a header that are compared with it. */
const COMPARED_LINES = 10;

/** Numbers that are likely a year if they are alone in a header. Others could as well be prices. */
const [FIRST_LONE_YEAR, LAST_LONE_YEAR] = [2010, 2040];

/**
 * Whether the first row of a range is a header row: a row with text above other values, a row with numbers that are
 * labels above rows without such numbers, or a bold row above a plain one. A single bold number isn't a header. Cells
 * between a name and its first value can be empty. With the axis `X`, tests whether the first column is a header
 * column.
 */
export function hasHeader(model: SpreadsheetModel, sheet: number, range: Range, axis = ShiftAxis.Y): boolean {
  const [top, left, bottom, right] = range;
  const isOfRows = axis === ShiftAxis.Y;
  const count = Math.min(isOfRows ? bottom - top : right - left, COMPARED_LINES);
  if (count < 1) return false;
  const { sheetData } = model.worksheet[sheet]!;
  const cellAfter = ([, row, col]: CellPath, by = 1): CellPath =>
    isOfRows ? [sheet, row + by, col] : [sheet, row, col + by];
  const isText = ([, row, col]: CellPath) => {
    const kind = sheetData.kindAt(row, col);
    return kind >= CellKind.SharedString && kind <= CellKind.InlineString;
  };
  const isFilled = ([, row, col]: CellPath) => sheetData.kindAt(row, col) > CellKind.Blank;
  const isBold = (cell: CellPath) => !!cellFormatAt(model, cell).font.b;
  const isBoldAlone = (cell: CellPath) => isBold(cell) && !isBold(cellAfter(cell));
  const valueAfter = (cell: CellPath, lines = count) =>
    Array.from({ length: lines }, (_, at) => cellAfter(cell, at + 1)).find(isFilled);
  const isAboveNumbers = (lines: number) =>
    header.some((cell) => {
      const value = valueAfter(cell, lines);
      return value && !isText(value);
    });
  const header = filledCells(model, sheet, isOfRows ? [top, left, top, right] : [top, left, bottom, left]);
  const numbers = header.filter((cell) => !isText(cell));
  if (!numbers.length) {
    if (isAboveNumbers(1) || header.some(isBoldAlone)) return true;
    const lineAfter: Range = isOfRows ? [top + 1, left, top + 1, right] : [top, left + 1, bottom, left + 1];
    const rest: Range = isOfRows ? [top + 1, left, bottom, right] : [top, left + 1, bottom, right];
    // A single cell with text below several is the name of a section.
    const isAboveSection = header.length > 1 && filledCells(model, sheet, lineAfter).length === 1;
    return isAboveNumbers(count) && (isAboveSection || !hasHeader(model, sheet, rest, axis));
  }
  if (numbers.length > 1 && numbers.every(isBoldAlone)) return true;
  const kind = labelKindOf(model, numbers);
  if (!kind) return false;
  // A date above text is part of a title.
  const values = numbers.map((cell) => valueAfter(cell));
  if (isOfRows && values.every((value) => value && isText(value))) return false;
  if (kind !== "date" && !areLabels(numbers.map(([, row, col]) => sheetData.numberAt(row, col)))) return false;
  const lines = Array.from({ length: count }, (_, at) => numbers.map((cell) => cellAfter(cell, at + 1)));
  return lines.filter((line) => labelKindOf(model, line) === kind).length * 2 < count;
}

/** Returns what kind of labels the numbers of a row or column could be, or `undefined` if they are amounts. */
function labelKindOf(
  model: SpreadsheetModel,
  line: readonly CellPath[],
): "date" | "year" | "running number" | undefined {
  const numbers = line.map(([sheet, row, col]) => {
    const { sheetData } = model.worksheet[sheet]!;
    return sheetData.kindAt(row, col) === CellKind.Number ? sheetData.numberAt(row, col) : Number.NaN;
  });
  if (numbers.some(Number.isNaN)) return undefined;
  const kinds = line.map((cell) => formatKindOf(cellFormatAt(model, cell).formatCode));
  if (kinds.every((kind) => kind === "date")) return "date";
  const isYear = (number: number, at: number) =>
    Number.isInteger(number) && number >= 1900 && number <= 2100 && /general|number/.test(kinds[at]!);
  if (numbers.every(isYear)) return "year";
  return numbers.length > 2 && numbers.every((number, at) => number === numbers[0]! + at)
    ? "running number"
    : undefined;
}

/**
 * Whether years or running numbers are certainly labels, and not amounts: a single year is recent, two years are
 * consecutive, and a short series of running numbers begins with 1.
 */
function areLabels(numbers: readonly number[]): boolean {
  const [first = 0, second] = numbers;
  if (second === undefined) return first >= FIRST_LONE_YEAR && first <= LAST_LONE_YEAR;
  if (numbers.length === 2) return Math.abs(second - first) === 1;
  return first === 1 || first >= 1900 || numbers.length > 5;
}

/** Returns the cells of a range that have a value or a formula. */
export function filledCells({ worksheet }: SpreadsheetModel, sheet: number, range: Range): CellPath[] {
  const { sheetData } = worksheet[sheet]!;
  const cells: CellPath[] = [];
  sheetData.walk(range, (row, col) => {
    if (sheetData.kindAt(row, col) > CellKind.Blank || sheetData.formulaAt(row, col)) cells.push([sheet, row, col]);
  });
  return cells;
}
