import type { ClipboardContent } from "@zorvy/editor-shared/clipboard";
import {
  type PictureFile,
  readPictureFile,
  remotePictureAcquirer,
  showPictureFailure,
} from "@zorvy/editor-shared/pictures";
import type { PastedCell, PastedTable, PictureValue } from "@zorvy/sheet-operations";
import { logger } from "@zorvy/signals";
import Papa from "papaparse";
import { commandManager } from "../../editing/CommandManager.ts";
import { cellPictureOf } from "../../pictures/pictureAssetOf.ts";
import { downloadCellPicture } from "../../pictures/picturesFromWeb.ts";
import type { PictureAddress } from "./findHtmlPictures.ts";
import { readHtml } from "./readHtml.ts";

/** Content copied from another program, in its richest format. */
interface ForeignContent {
  readonly table?: PastedTable;
  /** Pictures that are placed on the sheet, not in cells. */
  readonly pictures: readonly (PictureFile | PictureAddress)[];
  /** Whether some content can't be pasted into a sheet. */
  readonly isIncomplete?: boolean;
}

export async function readExternalContent({
  html,
  plainText,
  image,
  imageSize,
}: ClipboardContent): Promise<ForeignContent> {
  const date1904 = commandManager.model.workbook.workbookPr?.date1904 ?? false;
  const read = html ? readHtml(html, date1904) : undefined;
  const table = read?.hasTable || read?.isCellText || !plainText ? read : readPlainText(plainText);
  const { pictures = [], cellPictures, isIncomplete } = read ?? {};
  // Some programs add a space as the text of a picture.
  const isPicture = !read?.hasTable && !plainText?.trim() && (image !== undefined || pictures.length > 0);
  // Some programs add a picture of a copied table. The table takes precedence.
  if (image && (isPicture || !table?.rows.length))
    return { pictures: [{ blob: image, size: imageSize ?? pictures[0]?.size }] };
  const found = (await Promise.all(pictures.map(findPicture))).filter((picture) => picture !== undefined);
  if (isPicture || !table?.rows.length) return { pictures: found };
  return { table: cellPictures ? await withPictures(table, cellPictures) : table, pictures: found, isIncomplete };
}

/** Returns the table with the pictures in its cells. */
async function withPictures(
  { rows, merges }: PastedTable,
  addresses: ReadonlyMap<PastedCell, string>,
): Promise<PastedTable> {
  if (!addresses.size) return { rows, merges };
  const find = async (address: string) => [address, await findCellPicture(address)] as const;
  const values = new Map(await Promise.all([...new Set(addresses.values())].map(find)));
  const withPicture = (cell: PastedCell): PastedCell => {
    const value = values.get(addresses.get(cell) ?? "");
    return value ? { format: cell.format, value } : cell;
  };
  return { rows: rows.map((row) => row.map(withPicture)), merges };
}

async function findCellPicture(address: string): Promise<PictureValue | undefined> {
  if (isFromWeb(address)) return downloadCellPicture(address);
  const download = await remotePictureAcquirer.downloadBlob(address);
  const read = download.ok ? await readPictureFile({ blob: download.payload }) : download;
  if (read.ok) return cellPictureOf(read.payload);
  logger.warn("Error when uploading an image:", "common", { additional: { reason: read.error } });
  return undefined;
}

/** Returns only the values of a table, so that the target cells keep their formatting and links. */
export function withoutFormatting({ rows }: PastedTable): PastedTable {
  return { rows: rows.map((row) => row.map(({ format, link, formula, ...cell }) => cell)), keepsLinks: true };
}

/** A copied image may consist only of its address. */
async function findPicture(picture: PictureAddress): Promise<PictureFile | PictureAddress | undefined> {
  const { address, size } = picture;
  if (isFromWeb(address)) return picture;
  const download = await remotePictureAcquirer.downloadBlob(address);
  if (download.ok) return { blob: download.payload, size };
  showPictureFailure(download.error);
  return undefined;
}

function isFromWeb(address: string): boolean {
  return /^https?:/i.test(address);
}

/**
 * Parses lines of tab-separated text. Quoted text can contain tabs and line breaks, unless the quotes are unbalanced.
 */
function readPlainText(text: string): PastedTable {
  const lines = text.replace(/\r\n?/g, "\n").replace(/\n$/, "");
  const { data, errors } = Papa.parse<string[]>(lines, { delimiter: "\t", newline: "\n" });
  const rows = errors.some(({ type }) => type === "Quotes") ? lines.split("\n").map((line) => line.split("\t")) : data;
  return { rows: rows.map((row) => row.map((text) => ({ text }))) };
}
