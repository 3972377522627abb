import type { ClipboardContent } from "@zorvy/editor-shared/clipboard";
import { type PictureFile, remotePictureAcquirer, tellWhyNotInserted } from "@zorvy/editor-shared/pictures";
import type { PastedTable } from "@zorvy/sheet-operations";
import { commandManager } from "../../editing/CommandManager.ts";
import { readHtml } from "./readHtml.ts";
import { readPlainText } from "./readPlainText.ts";

/** What another program has copied, in its richest form: cells, or a picture where there are none. */
export async function readForeign({
  html,
  plainText,
  image,
}: ClipboardContent): Promise<{ table?: PastedTable; picture?: PictureFile }> {
  const date1904 = commandManager.model.workbook.workbookPr?.date1904 ?? false;
  const read = html ? readHtml(html, date1904) : undefined;
  const table = read?.hasTable || !plainText ? read : readPlainText(plainText);
  // Beside a picture some programs offer a blank.
  const isPicture = !read?.hasTable && !plainText?.trim() && !!(image ?? read?.picture);
  if (table?.rows.length && !isPicture) return { table };
  if (image) return { picture: { blob: image } };
  return read?.picture ? { picture: await fetchPicture(read.picture) } : {};
}

/** The values of a table, which leave the cells that they land in as they look. */
export function withoutLooks({ rows }: PastedTable): PastedTable {
  return { rows: rows.map((row) => row.map(({ look, ...cell }) => cell)) };
}

/** A copied image may come as its address alone. */
async function fetchPicture(address: string): Promise<PictureFile | undefined> {
  const download = await remotePictureAcquirer.downloadBlob(address);
  if (download.ok) return { blob: download.payload };
  tellWhyNotInserted(download.error);
  return undefined;
}
