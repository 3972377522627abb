import { getLocale } from "@zorvy/i18n";
import type { CellPath, RangePath } from "@zorvy/ranges";
import { cellFormatAt, numberText } from "@zorvy/sheet-operations";
import { CellKind, type SpreadsheetModel } from "@zorvy/workbook";
import { conditionalStylesStore } from "../../conditionalFormats/ConditionalStylesStore.ts";
import { sheetContext } from "../../editing/PageSheetContext.ts";
import { CopiedTable } from "./CopiedTable.ts";
import { toHtml } from "./toHtml.ts";

/** Other programs take minutes to read a larger table, so it is copied only as plain text. */
const MAX_HTML_CELLS = 500_000;

/**
 * Returns the copied ranges in the formats that other programs read. The token identifies the copy when it is pasted.
 */
export function exportCells(
  model: SpreadsheetModel,
  paths: readonly RangePath[],
  token = "",
): { plainText: string; html?: string } {
  const table = new CopiedTable(model, paths);
  const textAt = (row: number, col: number) => copiedText(model, [paths[0]![0], row, col]);
  if (table.rows.length * table.columns.length > MAX_HTML_CELLS) {
    return { plainText: toPlainText(table.readFilledTexts(textAt)) };
  }
  const texts = table.readTexts(textAt);
  const plainText = toPlainText(texts);
  const { conditionAt } = conditionalStylesStore;
  return { plainText, html: toHtml(table, texts, { token, conditionAt }) };
}

/**
 * Returns the displayed text of a cell. If the General format abbreviates a long number, such as a barcode to
 * 4,60123E+12, returns all its digits, because plain text has no separate value.
 */
function copiedText(model: SpreadsheetModel, cell: CellPath): string {
  const text = sheetContext.displayedText(model, cell);
  if (!/\dE[+-]\d+$/.test(text) || cellFormatAt(model, cell).formatCode !== "General") return text;
  const [sheet, row, col] = cell;
  const { sheetData } = model.worksheet[sheet]!;
  const isNumber = sheetData.kindAt(row, col) === CellKind.Number;
  return isNumber ? numberText(model, cell, sheetData.numberAt(row, col), getLocale()) : text;
}

/** Returns rows of text separated by tabs. Text that could be read as several cells is quoted. */
function toPlainText(rows: readonly (readonly string[])[]): string {
  const quoted = (text: string) => (/^"|[\t\r\n]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text);
  return rows.map((texts) => texts.map(quoted).join("\t")).join("\n");
}
