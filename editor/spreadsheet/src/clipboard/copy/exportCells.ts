import type { RangePath } from "@zorvy/ranges";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { conditionalStylesStore } from "../../conditionalFormats/ConditionalStylesStore.ts";
import { sheetContext } from "../../editing/PageSheetContext.ts";
import { CopiedTable } from "./CopiedTable.ts";
import { toHtml } from "./toHtml.ts";
import { toPlainText } from "./toPlainText.ts";

/** Other programs would take minutes over a larger table. They get its texts alone. */
const MOST_HTML_CELLS = 500_000;

/** A range of the active sheet as other programs read it. */
export function exportCells(model: SpreadsheetModel, path: RangePath): { plainText: string; html?: Promise<string> } {
  const table = new CopiedTable(model, path);
  const textAt = (row: number, col: number) => sheetContext.displayedText(model, [path[0], row, col]);
  if (table.rows.length * table.columns.length > MOST_HTML_CELLS) {
    return { plainText: toPlainText(table.readFilledTexts(textAt)) };
  }
  const texts = table.readTexts(textAt);
  const plainText = toPlainText(texts);
  const { conditionAt } = conditionalStylesStore;
  return { plainText, html: Promise.resolve(toHtml(table, texts, conditionAt)) };
}
