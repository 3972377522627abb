import type { ClipboardContent } from "@zorvy/editor-shared/clipboard";
import { type PictureFile, remotePictureAcquirer, tellWhyNotInserted } from "@zorvy/editor-shared/pictures";
import type { PastedTable, PasteKind } from "@zorvy/sheet-operations";
import { commandManager } from "../../editing/CommandManager.ts";
import { readHtml } from "./readHtml.ts";
import { readPlainText } from "./readPlainText.ts";

/** What another program has copied, in its richest form: cells, or a picture where there are none. */
export async function readForeign(
  { html, plainText, image }: ClipboardContent,
  kind?: PasteKind,
): Promise<{ table?: PastedTable; picture?: PictureFile }> {
  const date1904 = commandManager.model.workbook.workbookPr?.date1904 ?? false;
  const read = html ? readHtml(html, date1904) : undefined;
  const table = read?.hasTable || !plainText ? read : readPlainText(plainText);
  // Beside a picture some programs offer a blank.
  const isPicture = !read?.hasTable && !plainText?.trim() && !!(image ?? read?.picture);
  if (table?.rows.length && !isPicture) {
    if (kind !== "values") return { table };
    return { table: { rows: table.rows.map((row) => row.map(({ look, ...cell }) => cell)) } };
  }
  if (kind) return {};
  if (image) return { picture: { blob: image } };
  return read?.picture ? { picture: await fetchPicture(read.picture) } : {};
}

/** A copied image may come as its address alone. */
async function fetchPicture(address: string): Promise<PictureFile | undefined> {
  const download = await remotePictureAcquirer.downloadBlob(address);
  if (download.ok) return { blob: download.payload };
  tellWhyNotInserted(download.error);
  return undefined;
}
