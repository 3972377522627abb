import { runInSlices } from "@zorvy/editor-shared";
import { type ClipboardContent, isFromCopy } from "@zorvy/editor-shared/clipboard";
import { type RangePath, rangeOf } from "@zorvy/ranges";
import { detachCells, KeptCells } from "@zorvy/sheet-operations";
import { logger } from "@zorvy/signals";
import { keyValueStore } from "@zorvy/utils";
import { packModel, type SpreadsheetModel, unpackWorkbook, type WorkbookPiece } from "@zorvy/workbook";
import { commandManager } from "../editing/CommandManager.ts";
import { sheetContext } from "../editing/PageSheetContext.ts";
import type { CopiedRange } from "./CopiedRangeStore.ts";

/** The storage key for the cells that were copied last in any window. */
const KEY = "copied-cells";

interface SharedCells {
  readonly token: string;
  readonly paths: readonly RangePath[];
  readonly isCut: boolean;
  readonly pieces: readonly WorkbookPiece[];
  readonly isIncomplete: boolean;
}

/**
 * Stores the copied cells, so that other windows can paste them with everything that belongs to them, even after this
 * window is closed.
 */
export async function shareCells(model: SpreadsheetModel, copied: CopiedRange): Promise<void> {
  const { token, isCut } = copied;
  const share = async () => {
    const { model: detached, isIncomplete } = detachCells(model, copied.paths, sheetContext, { isCut });
    const pieces = await runInSlices(packModel(detached));
    const paths = copied.paths.map((path): RangePath => [0, ...rangeOf(path)]);
    const shared: SharedCells = { token, paths, isCut, pieces, isIncomplete };
    await keyValueStore.setItem(KEY, shared);
  };
  await inTurn(share).catch((error) => logger.warn("Copied cells can't be shared", "common", { error }));
}

/**
 * Returns the cells on the clipboard that were copied in another window, or `undefined` if the clipboard has other
 * content or the workbooks use different date systems.
 */
export async function findSharedCells(
  content: ClipboardContent,
): Promise<{ cells: KeptCells; isIncomplete: boolean } | undefined> {
  const shared = await inTurn(() => keyValueStore.getItem<SharedCells>(KEY)).catch(() => undefined);
  if (!shared || !isFromCopy(content, shared.token)) return undefined;
  const { model } = await runInSlices(unpackWorkbook(shared.pieces));
  const [isOwn1904, is1904] = [commandManager.model, model].map(({ workbook }) => !!workbook.workbookPr?.date1904);
  if (isOwn1904 !== is1904) return undefined;
  return {
    cells: new KeptCells(model, shared.paths, shared.isCut ? "elsewhere" : undefined),
    isIncomplete: shared.isIncomplete,
  };
}

export async function forgetSharedCells(): Promise<void> {
  await inTurn(() => keyValueStore.removeItem(KEY)).catch(() => undefined);
}

/** Locks the shared cells across windows, so that pasting waits until copying has stored them. */
async function inTurn<T>(use: () => Promise<T>): Promise<T> {
  return navigator.locks.request(KEY, use) as Promise<T>;
}
