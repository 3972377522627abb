import {
  formatKindOf,
  isFormulaText,
  localDateFormatsOf,
  markImplicitIntersection,
  numberFormatterOf,
  separatorsOf,
  translateFormula,
} from "@zorvy/formulas";
import { formulaTextAt } from "@zorvy/instructions";
import type { CellPath } from "@zorvy/ranges";
import { CellKind, type SpreadsheetModel } from "@zorvy/workbook";
import { findArrayFormulas } from "../areas/findArrayFormulas.ts";
import { isSingleCellName } from "../references/cellsOfReference.ts";
import { cellFormatAt, styleAt } from "../styles/cellFormat.ts";
import { displayedTextAt } from "../values/displayedTextAt.ts";
import { storedTextAt } from "../values/storedTextAt.ts";

/** Returns the text for editing a cell in the user's language. Typing this text again gives the same value. */
export function getCellEditText(model: SpreadsheetModel, path: CellPath, locale: string): string {
  const [sheet, row, col] = path;
  const worksheet = model.worksheet[sheet]!;
  const cells = worksheet.sheetData;
  const formula = formulaTextAt(cells, row, col);
  if (cells.formulaAt(row, col)?.validation_ === false) return `=${formula}`;
  if (formula !== undefined) return `=${translateFormula(shownFormula(model, path, formula), "en", locale)}`;
  const [array] = findArrayFormulas(model, [sheet, row, col, row, col]);
  if (array) return "";

  const kind = cells.kindAt(row, col);
  if (kind === CellKind.Number) return numberText(model, path, cells.numberAt(row, col), locale);
  if (kind === CellKind.Boolean || kind === CellKind.Error) return displayedTextAt(model, path, locale);
  const text = storedTextAt(model, path);
  const isQuoted = model.styleSheet.cellXfs.xf[styleAt(worksheet, row, col)]?.quotePrefix;
  return text && (isQuoted || isFormulaText(text)) ? `'${text}` : text;
}

/**
 * Adds "@" where an old formula takes a single cell of a range. Typed again without "@", it would take the whole range.
 * Array formulas already do, and so do formulas that haven't been calculated since they were typed.
 */
function shownFormula(model: SpreadsheetModel, [sheet, row, col]: CellPath, formula: string): string {
  const cells = model.worksheet[sheet]!.sheetData;
  const { t } = cells.formulaAt(row, col)!;
  if (t === "array" || cells.kindAt(row, col) === CellKind.Blank) return formula;
  return markImplicitIntersection(formula, (name) => isSingleCellName(model, sheet, name)) ?? formula;
}

/** Numbers are stored with at most 15 significant digits. */
const DIGITS = 15;
/** Times are shown with at most millisecond precision. */
const DAY_MILLISECONDS = 86_400_000;

/** Returns a number as it has to be typed into a cell, whose format can make it a date or a percentage. */
export function numberText(model: SpreadsheetModel, path: CellPath, value: number, locale: string): string {
  const kind = formatKindOf(cellFormatAt(model, path).formatCode);
  if (kind === "date" || kind === "time") {
    const date1904 = model.workbook.workbookPr?.date1904 ?? false;
    const { value: text, isOutOfRange } = numberFormatterOf(momentCode(value, locale), { locale, date1904 })(value);
    if (!isOutOfRange) return text;
  }
  const plain = Number((kind === "percent" ? value * 100 : value).toPrecision(DIGITS));
  const text = `${plain}`.toUpperCase().replace(".", separatorsOf(locale).decimal);
  if (kind !== "percent") return text;
  return locale === "tr" ? `%${text}` : `${text}%`;
}

/**
 * Returns a format code that shows the full date and the time, if there is one. The cell may show only a part of them.
 */
function momentCode(value: number, locale: string): string {
  const { shortDate } = localDateFormatsOf(locale);
  const time = Math.round(value * DAY_MILLISECONDS) % DAY_MILLISECONDS;
  const [, decimals] = `${(time % 1000) / 1000}`.split(".");
  const timeCode = decimals ? `h:mm:ss.${"0".repeat(decimals.length)}` : "h:mm:ss";
  if (value < 1) return timeCode;
  return time ? `${shortDate} ${timeCode}` : shortDate;
}
