import type { Range } from "@zorvy/ranges";
import { CellKind, type SpreadsheetModel } from "@zorvy/workbook";
import { cellFormatAt } from "../styles/cellFormat.ts";

/** So many titles a list may have. More rows with a single cell are rather data with gaps. */
const MOST_TITLES = 3;

/** A list without the titles above its header, which stand alone in their rows. Without a sure header nothing is a title. */
export function withoutTitles(model: SpreadsheetModel, sheet: number, range: Range): Range {
  const [top, left, bottom, right] = range;
  const columnsAt = (row: number) => filledColumns(model, sheet, [row, left, row, right]);
  const titles: number[] = [];
  while (titles.length < MOST_TITLES) {
    const columns = columnsAt(top + titles.length);
    if (columns.length !== 1) break;
    titles.push(...columns);
  }
  const header = top + titles.length;
  const headed = new Set(columnsAt(header));
  const isList =
    headed.size > 1 &&
    [...titles, ...columnsAt(header + 1)].every((col) => headed.has(col)) &&
    hasHeader(model, sheet, [header, left, bottom, right]);
  return isList ? [header, left, bottom, right] : range;
}

/** Texts over other values, or over cells that look different, are a header. */
export function hasHeader(model: SpreadsheetModel, sheet: number, [top, left, bottom, right]: Range): boolean {
  if (top >= bottom) return false;
  const { sheetData } = model.worksheet[sheet]!;
  const isText = (row: number, col: number) =>
    sheetData.kindAt(row, col) >= CellKind.SharedString && sheetData.kindAt(row, col) <= CellKind.InlineString;
  const columns = filledColumns(model, sheet, [top, left, top, right]);
  const isBold = (row: number, col: number) => !!cellFormatAt(model, [sheet, row, col]).font.b;
  return (
    columns.length > 0 &&
    columns.every((col) => isText(top, col)) &&
    columns.some(
      (col) =>
        (sheetData.kindAt(top + 1, col) > CellKind.Blank && !isText(top + 1, col)) ||
        (isBold(top, col) && !isBold(top + 1, col)),
    )
  );
}

/** The columns in which a row has data. */
function filledColumns({ worksheet }: SpreadsheetModel, sheet: number, [row, left, , right]: Range): number[] {
  const { sheetData } = worksheet[sheet]!;
  return Array.from({ length: right - left + 1 }, (_, at) => left + at).filter(
    (col) => !sheetData.isBareAt(row, col) && sheetData.kindAt(row, col),
  );
}
