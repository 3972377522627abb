import { appStore, busyUser, openEventService } from "@zorvy/editor-shared";
import {
  type ClipboardContent,
  cellsOnClipboard,
  isFromCopy,
  onClipboardUse,
  pasteEvents,
  prepareClipboardRead,
  showPasteIncomplete,
  writeClipboard,
  writeClipboardSync,
} from "@zorvy/editor-shared/clipboard";
import type { Point } from "@zorvy/graphics";
import { limitRangeToGrid, type RangePath, type ShiftAxis } from "@zorvy/ranges";
import {
  buildClipboardRange,
  type FormulaAdjuster,
  type InstructionContext,
  insertCopiedCells,
  KeptCells,
  orderAlignedRanges,
  type PasteKind,
  pasteCells,
  pasteRanges,
  pasteSpecial,
} from "@zorvy/sheet-operations";
import { service } from "@zorvy/signals";
import { exclusiveRunner } from "@zorvy/utils";
import { drawingsStore } from "../drawings/DrawingsStore.ts";
import { type CopiedDrawing, pasteDrawing, selectedDrawing } from "../drawings/pasteDrawing.ts";
import { renderDrawingAsPng } from "../drawings/renderDrawingAsPng.ts";
import { commandManager } from "../editing/CommandManager.ts";
import { gridDataStore } from "../grid/GridDataStore.ts";
import { insertPictures } from "../pictures/insertPictures.ts";
import { insertPictureFromAddress } from "../pictures/picturesFromWeb.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import { selectedPaths } from "../selection/selectedPaths.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { type CopiedRange, copiedRangeStore } from "./CopiedRangeStore.ts";
import { exportCells } from "./copy/exportCells.ts";
import { t } from "./messages.ts";
import { type PasteMode, pasteOptionsStore } from "./PasteOptionsStore.ts";
import { PasteTarget } from "./paste/PasteTarget.ts";
import { findSharedCells, shareCells } from "./sharedCells.ts";

/** The format for copied cells contains only their token. It is used if the HTML doesn't contain the token. */
const FORMAT_KEY = "cells-1";

/**
 * Copies, cuts and pastes cells. The clipboard responds asynchronously, and the user can press further keys before: the
 * commands run one after another, each with the selection at the time of its call.
 */
export class ClipboardService {
  readonly #inTurn = exclusiveRunner();
  #copiedDrawing: (CopiedDrawing & { readonly token: string }) | undefined;

  /**
   * Copies the selected drawing, or otherwise the selected cells. Cut cells stay until they are pasted. With
   * `onlyValues`, only their values can be pasted.
   */
  async copy({ isCut = false, onlyValues = false } = {}): Promise<void> {
    const drawing = selectedDrawing();
    if (drawing) await this.#copyDrawing(drawing, isCut);
    else await this.#copyCells(isCut, onlyValues);
  }

  /** A cut drawing is removed once it is on the clipboard. Until then, edits of other users are held back. */
  async #copyDrawing(drawing: CopiedDrawing, isCut: boolean): Promise<void> {
    const token = crypto.randomUUID();
    const { selected } = drawingsStore;
    const png = renderDrawingAsPng(commandManager.model, sheetsStore.activeSheetIndex, selected!);
    cellsOnClipboard.set(undefined);
    const endBusy = busyUser.begin();
    await this.#inTurn(async () => {
      const { width, height } = drawing.position;
      const forms = { png, imageSize: { width, height }, lmScrivo: Promise.resolve(token) };
      if (!(await writeClipboard(FORMAT_KEY, forms))) return;
      this.#copiedDrawing = { ...drawing, token };
      if (isCut && selectedDrawing()?.anchor === drawing.anchor) drawingsStore.removeSelected();
    }).finally(endBusy);
  }

  async #copyCells(isCut: boolean, onlyValues: boolean): Promise<void> {
    const paths = orderAlignedRanges(selectedPaths());
    if (!paths || (isCut && paths.length > 1)) {
      commandManager.emitter.emit("refusal", "ranges-apart");
      return;
    }
    const [token, { model }] = [crypto.randomUUID(), commandManager];
    const { plainText, html } = exportCells(model, paths, token);
    if (onlyValues) {
      cellsOnClipboard.set(undefined);
      await this.#inTurn(() => writeClipboard(FORMAT_KEY, { plainText, lmScrivo: Promise.resolve(token) }));
      return;
    }
    // Shown at once, and removed again if copying fails.
    cellsOnClipboard.set({ token, isCut });
    copiedRangeStore.set({ token, paths, isCut });
    pasteOptionsStore.remember(undefined);
    await this.#inTurn(async () => {
      const isWritten =
        (html !== undefined && writeClipboardSync({ plainText, html, token })) ||
        (await writeClipboard(FORMAT_KEY, {
          plainText,
          ...(html !== undefined && { html: Promise.resolve(html) }),
          lmScrivo: Promise.resolve(token),
        }));
      if (isWritten) void shareCells(model, { token, paths, isCut });
      else if (cellsOnClipboard.copy?.token === token) cellsOnClipboard.set(undefined);
    });
  }

  /** Pastes the clipboard at the selection, or only its part `kind`. */
  async paste(kind?: PasteKind): Promise<void> {
    if (!appStore.ensureEditing()) return;
    const target = new PasteTarget();
    const stopFollowing = target.follow();
    const read = prepareClipboardRead(FORMAT_KEY, { isPlain: kind === "values" });
    await this.#inTurn(async () => {
      // Without permission to read the clipboard, pasting from a menu gets no content, but it is known whether the
      // clipboard still has this window's copy.
      const { copied: framed } = copiedRangeStore;
      const isOwn = !pasteEvents.mayRead && framed && cellsOnClipboard.copy?.token === framed.token;
      if (isOwn && (kind === "formulas" || kind === "styles")) {
        await pasteCopied(framed, target, kind);
        return;
      }
      const content = await read();
      if (!content) return;
      if (this.#copiedDrawing && content.lmScrivo === this.#copiedDrawing.token) {
        if (!kind) pasteDrawing(this.#copiedDrawing);
        return;
      }
      const { copied } = copiedRangeStore;
      // Another copy, in this window or elsewhere, may have replaced this one.
      const own = copied && isFromCopy(content, copied.token) ? copied : copiedRangeStore.originalCopyOf(content);
      const shared = own ? undefined : await findSharedCells(content);
      const cells = own ?? shared?.cells;
      if (!cells) {
        if (!cellsOnClipboard.has(content)) cellsOnClipboard.set(undefined);
        await pasteForeign(content, target, kind);
        return;
      }
      if (!(await pasteCopied(cells, target, kind)) || kind) return;
      if (copied?.isCut && own === copied) copiedRangeStore.set(undefined);
      cellsOnClipboard.markPasted();
      if (shared?.isIncomplete) showPasteIncomplete(t("left_out_why"));
    }).finally(stopFollowing);
  }
}

/** Pastes content that was dropped on the sheet. */
export async function pasteDroppedContent(content: ClipboardContent): Promise<void> {
  if (appStore.ensureEditing()) await pasteForeign(content, new PasteTarget());
}

async function pasteCopied(copied: CopiedRange | KeptCells, target: PasteTarget, kind?: PasteKind): Promise<boolean> {
  // Only a full paste moves cut cells.
  const isCut = !kind && "isCut" in copied && copied.isCut;
  const paste = (mode: PasteMode) =>
    target.paste(
      (context, selection) => {
        const pasteFrom = (context: InstructionContext, paths: readonly RangePath[], landedText?: FormulaAdjuster) =>
          pasteRanges(paths, selection, (from, to) =>
            mode === "full"
              ? buildClipboardRange(context, from, to, { cut: isCut }, landedText)
              : pasteSpecial(context, from, to, mode, landedText),
          );
        return copied instanceof KeptCells ? copied.paste(context, pasteFrom) : pasteFrom(context, copied.paths);
      },
      mode === "full" ? { cut: isCut ? copied.paths[0] : undefined } : { keepsMerges: true },
    );
  const mode = kind ?? "full";
  if (!(await paste(mode))) return false;
  if (!isCut) {
    const modes = ["full", "values", "formulas", "styles"] as const;
    pasteOptionsStore.remember({ mode, modes, sheetId: target.sheetId, repeat: paste });
  }
  return true;
}

async function pasteForeign(content: ClipboardContent, target: PasteTarget, kind?: PasteKind): Promise<void> {
  const { withoutFormatting, readExternalContent } = await import("./paste/readExternalContent.ts");
  const deserialized = await readExternalContent(content);
  onClipboardUse.fire({ action: "read", content: {}, deserialized });
  const { table, pictures, isIncomplete } = deserialized;
  if (table) {
    const values = withoutFormatting(table);
    const paste = (mode: PasteMode) =>
      target.paste((context, selection) => pasteCells(context, selection, mode === "full" ? table : values));
    const mode = kind ? "values" : "full";
    const modes = ["full", "values"] as const;
    if (!(await paste(mode))) return;
    pasteOptionsStore.remember({ mode, modes, sheetId: target.sheetId, repeat: paste });
    if (isIncomplete && !kind) showPasteIncomplete(t("left_out_why"));
  }
  if (!pictures.length || kind) return;
  openEventService.count("Images", "Insert_image", "Insert_image_by_ctrlv", "Canvas", "User_action");
  const shift = table ? belowSelection() : undefined;
  for (const picture of pictures)
    if ("address" in picture) insertPictureFromAddress(picture.address, picture.size, shift);
  await insertPictures(
    pictures.filter((picture) => "blob" in picture),
    shift,
  );
}

/** Returns the distance from the first selected cell to the bottom of the selection. */
function belowSelection(): Point {
  const [top, , bottom] = limitRangeToGrid(selectionStore.selection);
  const { rs } = gridDataStore;
  return { x: 0, y: rs.at(bottom) + rs.sizeOf(bottom) - rs.at(top) };
}

/** Inserts the cells that were copied in this window, and shifts the cells at the selection. */
export async function pasteAndShiftCells(axis: ShiftAxis): Promise<void> {
  const path = copiedRangeStore.copied?.paths[0];
  if (!path) return;
  await new PasteTarget([selectionStore.selection]).paste(
    (context, selection) => insertCopiedCells(context, path, selection, axis),
    {
      keepsMerges: true,
    },
  );
}

export const clipboardService = service(ClipboardService);
