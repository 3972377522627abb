import { runInSlices } from "@zorvy/editor-shared";
import { type ClipboardContent, isOfCopy } from "@zorvy/editor-shared/clipboard";
import { type RangePath, rangeOf } from "@zorvy/ranges";
import { detachCells, KeptCells } from "@zorvy/sheet-operations";
import { logger } from "@zorvy/signals";
import { keyValueStore } from "@zorvy/utils";
import { packModel, type SpreadsheetModel, unpackWorkbook, type WorkbookPiece } from "@zorvy/workbook";
import { commandManager } from "../editing/CommandManager.ts";
import { sheetContext } from "../editing/PageSheetContext.ts";
import type { CopiedRange } from "./CopiedRangeStore.ts";

/** Where all windows find the cells that were copied last in one of them. */
const KEY = "copied-cells";

interface SharedCells {
  readonly token: string;
  readonly paths: readonly RangePath[];
  readonly isCut: boolean;
  readonly pieces: readonly WorkbookPiece[];
  readonly isIncomplete: boolean;
}

/** Lets other windows paste cells with all that lies on them, also when this one is gone. */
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
 * The cells of another window that the clipboard has. Nothing if it has something else, or their dates are counted in
 * another way.
 */
export async function findSharedCells(
  content: ClipboardContent,
): Promise<{ cells: KeptCells; isIncomplete: boolean } | undefined> {
  const shared = await inTurn(() => keyValueStore.getItem<SharedCells>(KEY)).catch(() => undefined);
  if (!shared || !isOfCopy(content, shared.token)) return undefined;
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

/** Whoever pastes waits for what is being shared in another window. */
async function inTurn<T>(use: () => Promise<T>): Promise<T> {
  return navigator.locks.request(KEY, use) as Promise<T>;
}
