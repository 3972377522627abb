import { loadDistributionFunctions } from "@zorvy/calculation";
import { runInLongSlices, runInSlices } from "@zorvy/editor-shared";
import { commandManager } from "@zorvy/spreadsheet-editor/shared";
import { fromBase64, toBase64 } from "@zorvy/utils";
import { packModel, type SpreadsheetModel, unpackWorkbook, type WorkbookPiece } from "@zorvy/workbook";
import { type DocumentCopy, getAddedPictures } from "../export/uploadRecoveryCopy.ts";

/** A piece of a workbook in JSON, with its bytes in base64. */
type PieceRecord = Omit<WorkbookPiece, "bytes"> & { readonly bytes: string };

/** Copies the workbook into the files in which a server stores it. */
export async function copyWorkbook(): Promise<DocumentCopy> {
  const pieces = await runInSlices(packModel(commandManager.model));
  const records = pieces.map(({ bytes, ...piece }): PieceRecord => ({ ...piece, bytes: toBase64(bytes) }));
  return { files: { "chunks.json": ["chunk0.json"], "chunk0.json": records }, assets: getAddedPictures() };
}

/** Builds a workbook from its files while they are being downloaded. */
export async function readWorkbook(chunks: AsyncIterable<unknown>): Promise<SpreadsheetModel> {
  await loadDistributionFunctions();
  const pieces: WorkbookPiece[] = [];
  for await (const records of chunks) {
    for (const { bytes, ...piece } of records as readonly PieceRecord[]) {
      pieces.push({ ...piece, bytes: fromBase64(bytes) });
    }
  }
  return (await runInLongSlices(unpackWorkbook(pieces))).model;
}
