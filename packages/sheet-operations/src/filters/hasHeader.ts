import { formatKindOf } from "@zorvy/formulas";
import { type CellPath, type Range, ShiftAxis } from "@zorvy/ranges";
import { CellKind, type SpreadsheetModel } from "@zorvy/workbook";
import { cellFormatAt } from "../styles/cellFormat.ts";

/** So many lines behind a header show what it stands for. */
const LINES_BEHIND = 10;

/**
 * Texts, years, dates, numbers that count up as days do, and bold type are a header where other values are below. With
 * the axis `X` it is the first column that heads those beside it.
 */
export function hasHeader(model: SpreadsheetModel, sheet: number, range: Range, axis = ShiftAxis.Y): boolean {
  const isOfRows = axis === ShiftAxis.Y;
  const [first, last] = isOfRows ? [range[0], range[2]] : [range[1], range[3]];
  if (first >= last) return false;
  const [from, to] = isOfRows ? [range[1], range[3]] : [range[0], range[2]];
  const cellIn = (line: number, at: number): CellPath => (isOfRows ? [sheet, line, at] : [sheet, at, line]);
  const isBoldAlone = (at: number) =>
    !!cellFormatAt(model, cellIn(first, at)).font.b && !cellFormatAt(model, cellIn(first + 1, at)).font.b;
  const filled = Array.from({ length: to - from + 1 }, (_, at) => from + at).filter((at) =>
    isFilled(model, cellIn(first, at)),
  );
  const others = filled.filter((at) => !isText(model, cellIn(first, at)));
  if (!others.length) {
    const heads = (cell: CellPath) => kindOf(model, cell) > CellKind.Blank && !isText(model, cell);
    return filled.some((at) => heads(cellIn(first + 1, at)) || isBoldAlone(at));
  }
  if (others.every(isBoldAlone)) return true;
  const behind = Array.from({ length: Math.min(last - first, LINES_BEHIND) }, (_, at) => first + 1 + at);
  const isOfLabels = (line: number) => {
    const cells = others.map((at) => cellIn(line, at));
    return areLabels(model, cells);
  };
  // A single number of the last century is as likely a price.
  const isPrice = others.length === 1 && numberOf(model, cellIn(first, others[0]!)) <= 2000;
  return !isPrice && isOfLabels(first) && behind.filter(isOfLabels).length * 2 < behind.length;
}

/** Whether some cells have years or dates, or numbers that count up. */
function areLabels(model: SpreadsheetModel, cells: readonly CellPath[]): boolean {
  if (!cells.every((cell) => kindOf(model, cell) === CellKind.Number)) return false;
  const numbers = cells.map((cell) => numberOf(model, cell));
  const countUp = numbers.length > 2 && numbers.every((number, at) => !at || number === numbers[at - 1]! + 1);
  return countUp || cells.every((cell) => isPeriod(model, cell));
}

/** Whether a cell has a date, or what is as likely a year. */
function isPeriod(model: SpreadsheetModel, cell: CellPath): boolean {
  if (kindOf(model, cell) !== CellKind.Number) return false;
  const [number, kind] = [numberOf(model, cell), formatKindOf(cellFormatAt(model, cell).formatCode)];
  const isYear = Number.isInteger(number) && number >= 1900 && number <= 2100;
  return kind === "date" || (isYear && (kind === "general" || kind === "number"));
}

/** The columns in which a row has data. */
export function filledColumns(model: SpreadsheetModel, sheet: number, [row, left, , right]: Range): number[] {
  const columns = Array.from({ length: right - left + 1 }, (_, at) => left + at);
  return columns.filter((col) => isFilled(model, [sheet, row, col]));
}

function isFilled(model: SpreadsheetModel, cell: CellPath): boolean {
  const [sheet, row, col] = cell;
  return kindOf(model, cell) > CellKind.Blank || !!model.worksheet[sheet]!.sheetData.formulaAt(row, col);
}

function isText(model: SpreadsheetModel, cell: CellPath): boolean {
  const kind = kindOf(model, cell);
  return kind >= CellKind.SharedString && kind <= CellKind.InlineString;
}

function kindOf({ worksheet }: SpreadsheetModel, [sheet, row, col]: CellPath): CellKind {
  return worksheet[sheet]!.sheetData.kindAt(row, col);
}

function numberOf({ worksheet }: SpreadsheetModel, [sheet, row, col]: CellPath): number {
  return worksheet[sheet]!.sheetData.numberAt(row, col);
}
