import {
  isFormulaText,
  localBooleanName,
  localDateFormatsOf,
  localErrorName,
  numberFormatterOf,
} from "@zorvy/formulas";
import type { CellPath } from "@zorvy/ranges";
import { CellKind, type SpreadsheetModel } from "@zorvy/workbook";
import { type CellFormat, cellFormatAt } from "../styles/cellFormat.ts";
import { builtInNumberFormats } from "../styles/numberFormats.ts";
import { storedTextAt } from "./storedTextAt.ts";

const SHORT_DATE = 14;
const DATE_AND_TIME = 22;
const TEXT_KINDS = [CellKind.SharedString, CellKind.InlineString, CellKind.Text];

export type NumberFormat = Pick<CellFormat, "numFmtId" | "formatCode">;

/**
 * Returns the number format for the user's language: built-in formats for dates and percentages differ between
 * languages.
 */
export function localFormatCode({ numFmtId, formatCode }: NumberFormat, locale: string) {
  if (formatCode !== builtInNumberFormats[numFmtId]) return formatCode;
  if (locale === "tr" && formatCode.endsWith("%")) return `%${formatCode.slice(0, -1)}`;
  const { shortDate } = localDateFormatsOf(locale);
  return numFmtId === SHORT_DATE ? shortDate : numFmtId === DATE_AND_TIME ? `${shortDate} h:mm` : formatCode;
}

/**
 * Returns the displayed text of a cell in its number format, or in another one. Number formats apply only to numbers
 * and text.
 */
export function displayedTextAt(model: SpreadsheetModel, cell: CellPath, locale: string, other?: NumberFormat): string {
  const [sheet, row, col] = cell;
  const cells = model.worksheet[sheet]!.sheetData;
  const kind = cells.kindAt(row, col);
  if (kind === CellKind.Boolean) return localBooleanName(cells.numberAt(row, col) !== 0, locale);
  const value = kind === CellKind.Number ? cells.numberAt(row, col) : storedTextAt(model, cell);
  if (kind === CellKind.Error) return displayedError(`${value}`, locale);
  if (typeof value === "string" && !TEXT_KINDS.includes(kind)) return value;
  const format = other ?? cellFormatAt(model, cell);
  // Most cells with text have the general format, which doesn't change it.
  if (typeof value === "string" && format.numFmtId === 0) return value;
  const date1904 = model.workbook.workbookPr?.date1904 ?? false;
  return numberFormatterOf(localFormatCode(format, locale), { locale, date1904 })(value).value;
}

/** For an invalid formula, this is the text that was typed. */
export function displayedError(error: string, locale: string): string {
  return isFormulaText(error) ? error : localErrorName(error, locale);
}
