import type { ClipboardContent } from "@zorvy/editor-shared/clipboard";
import {
  type PictureFile,
  readPictureFile,
  remotePictureAcquirer,
  tellWhyNotInserted,
} from "@zorvy/editor-shared/pictures";
import type { PastedCell, PastedTable, PictureValue } from "@zorvy/sheet-operations";
import { logger } from "@zorvy/signals";
import { err } from "@zorvy/utils";
import { commandManager } from "../../editing/CommandManager.ts";
import { cellPictureOf } from "../../pictures/assetOf.ts";
import { readHtml } from "./readHtml.ts";
import { readPlainText } from "./readPlainText.ts";

/** Nobody waits longer for the pictures in a table. */
const PATIENCE_MS = 5000;

/** What another program has copied, in its richest form: cells, or a picture where there are none. */
export async function readForeign({
  html,
  plainText,
  image,
}: ClipboardContent): Promise<{ table?: PastedTable; picture?: PictureFile }> {
  const date1904 = commandManager.model.workbook.workbookPr?.date1904 ?? false;
  const read = html ? readHtml(html, date1904) : undefined;
  const table = read?.hasTable || read?.isCellText || !plainText ? read : readPlainText(plainText);
  // Beside a picture some programs offer a blank.
  const isPicture = !read?.hasTable && !plainText?.trim() && !!(image ?? read?.picture);
  if (table?.rows.length && !isPicture) return { table: read ? await withPictures(table, read.cellPictures) : table };
  if (image) return { picture: { blob: image } };
  return read?.picture ? { picture: await fetchPicture(read.picture) } : {};
}

/** The table with the pictures in its cells, as far as they can be had soon. */
async function withPictures(
  { rows, merges }: PastedTable,
  addresses: ReadonlyMap<PastedCell, string>,
): Promise<PastedTable> {
  if (!addresses.size) return { rows, merges };
  const signal = AbortSignal.timeout(PATIENCE_MS);
  const load = async (address: string) => [address, await fetchCellPicture(address, signal)] as const;
  const values = new Map(await Promise.all([...new Set(addresses.values())].map(load)));
  const withPicture = (cell: PastedCell): PastedCell => {
    const value = values.get(addresses.get(cell) ?? "");
    return value ? { look: cell.look, value } : cell;
  };
  return { rows: rows.map((row) => row.map(withPicture)), merges };
}

async function fetchCellPicture(address: string, signal: AbortSignal): Promise<PictureValue | undefined> {
  const reason = (error: unknown) => err(String(error));
  const download = await remotePictureAcquirer.downloadBlob(address, signal).catch(reason);
  const read = download.ok ? await readPictureFile({ blob: download.payload }) : download;
  if (read.ok) return cellPictureOf(read.payload);
  logger.warn("Error when uploading an image:", "common", { additional: { reason: read.error } });
  return undefined;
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
