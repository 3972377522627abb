import type { ClipboardContent } from "@zorvy/editor-shared/clipboard";
import type { PastedTable, PasteKind } from "@zorvy/sheet-operations";
import { commandManager } from "../../editing/CommandManager.ts";
import { readHtml } from "./readHtml.ts";
import { readPlainText } from "./readPlainText.ts";

/** What another program has copied, in its richest form that has cells. Nothing if there is none. */
export function readForeign({ html, plainText }: ClipboardContent, kind?: PasteKind): PastedTable | undefined {
  const date1904 = commandManager.model.workbook.workbookPr?.date1904 ?? false;
  const read = html ? readHtml(html, date1904) : undefined;
  const table = read?.hasTable || !plainText ? read : readPlainText(plainText);
  if (!table?.rows.length) return undefined;
  if (kind !== "values") return table;
  return { rows: table.rows.map((row) => row.map(({ look, ...cell }) => cell)) };
}
