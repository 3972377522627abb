import { getLocale } from "@zorvy/i18n";
import type { CellPath, RangePath } from "@zorvy/ranges";
import { cellFormatAt, numberText } from "@zorvy/sheet-operations";
import { CellKind, type SpreadsheetModel } from "@zorvy/workbook";
import { conditionalStylesStore } from "../../conditionalFormats/ConditionalStylesStore.ts";
import { sheetContext } from "../../editing/PageSheetContext.ts";
import { CopiedTable } from "./CopiedTable.ts";
import { toHtml } from "./toHtml.ts";

/** Other programs would take minutes over a larger table. They get its texts alone. */
const MOST_HTML_CELLS = 500_000;

/**
 * Ranges of the active sheet that lie in line, as other programs read them. By the token a window knows its own copy.
 */
export function exportCells(
  model: SpreadsheetModel,
  paths: readonly RangePath[],
  token = "",
): { plainText: string; html?: string } {
  const table = new CopiedTable(model, paths);
  const textAt = (row: number, col: number) => copiedText(model, [paths[0]![0], row, col]);
  if (table.rows.length * table.columns.length > MOST_HTML_CELLS) {
    return { plainText: toPlainText(table.readFilledTexts(textAt)) };
  }
  const texts = table.readTexts(textAt);
  const plainText = toPlainText(texts);
  const { conditionAt } = conditionalStylesStore;
  return { plainText, html: toHtml(table, texts, { token, conditionAt }) };
}

/**
 * What a cell shows. Where it shortens a long number by itself, as a barcode to 4,60123E+12, all digits are copied: a
 * text has no others.
 */
function copiedText(model: SpreadsheetModel, cell: CellPath): string {
  const text = sheetContext.displayedText(model, cell);
  if (!/\dE[+-]\d+$/.test(text) || cellFormatAt(model, cell).formatCode !== "General") return text;
  const [sheet, row, col] = cell;
  const { sheetData } = model.worksheet[sheet]!;
  const isNumber = sheetData.kindAt(row, col) === CellKind.Number;
  return isNumber ? numberText(model, cell, sheetData.numberAt(row, col), getLocale()) : text;
}

/** Rows of texts with tabs between them. One that would be taken for several cells stands in quotes. */
function toPlainText(rows: readonly (readonly string[])[]): string {
  const quoted = (text: string) => (/^"|[\t\r\n]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text);
  return rows.map((texts) => texts.map(quoted).join("\t")).join("\n");
}
