/*
 * Shows what a number looks like in a given format. A caller can pass its own number, such as the
 * one from activeNumber; without one, the format code decides which sample is used. The code is
 * adapted to the user's locale before the formatter is built.
 */
import { type FormattedValue, formatKindOf, numberFormatterOf } from "@zorvy/formulas";
import { getLocale } from "@zorvy/i18n";
import { builtInNumberFormats, localFormatCode } from "@zorvy/sheet-operations";
import { CellKind } from "@zorvy/workbook";
import { commandManager } from "../editing/CommandManager.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";

const NUMBER = 1234.5;
const MOMENT = 45_366.5625;
const SPAN = 1.5625;

function suitingNumber(formatCode: string): number {
  const kind = formatKindOf(formatCode);
  // Tested before the kind, so that a code such as [h]:mm:ss gets the span and not the moment,
  // even if its kind is time.
  if (/\[[hms]+\]/i.test(formatCode)) return SPAN;
  return kind === "date" || kind === "time" ? MOMENT : NUMBER;
}

/** Formats a number, or an example that suits the format if there is none. */
export function formatSample(formatCode: string, number?: number): FormattedValue {
  const locale = getLocale();
  // Looks up the built-in id by its code. A code that is not built in gives NaN, as
  // Number(undefined) does.
  const numFmtId = Number(
    Object.keys(builtInNumberFormats).find((id) => builtInNumberFormats[Number(id)] === formatCode),
  );
  const date1904 = commandManager.model.workbook.workbookPr?.date1904 ?? false;
  const code = localFormatCode({ numFmtId, formatCode }, locale);
  // Zero is a number to format, not a missing one, hence ?? and not ||.
  return numberFormatterOf(code, { locale, date1904 })(number ?? suitingNumber(formatCode));
}

/** Returns the number in the active cell, or `undefined`. */
export function activeNumber(): number | undefined {
  const [row, column] = selectionStore.activeCell;
  const cells = sheetsStore.worksheet?.sheetData;
  return cells?.kindAt(row, column) === CellKind.Number ? cells.numberAt(row, column) : undefined;
}
