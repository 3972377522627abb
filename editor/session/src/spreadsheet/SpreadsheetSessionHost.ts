/*
 * Loads a workbook in chunks from a session's server, shows it, and returns the exchange that
 * carries its edits from then on. A copy takes the opposite way: the current model is packed into
 * records of the same form, with their bytes in base64 again.
 */
import { DocumentKind } from "@zorvy/constants";
import { runInLongSlices, runInSlices } from "@zorvy/editor-shared";
import type { OfflineDocument, SessionInfo } from "@zorvy/session-client";
import { when } from "@zorvy/signals";
import {
  busyUser,
  commandManager,
  followAsset,
  outsideAnswers,
  printSnapshotService,
  workbookOpening,
} from "@zorvy/spreadsheet-editor/shared";
import { fromBase64, toBase64 } from "@zorvy/utils";
import { packModel, unpackWorkbook, type WorkbookPiece } from "@zorvy/workbook";
import { sessionAssets } from "../assets/SessionAssetManager.ts";
import { addedPictures, type DocumentCopy } from "../export/uploadRecoveryCopy.ts";
import { SessionHost } from "../host/SessionHost.ts";
import { editingSession } from "../session/EditingSession.ts";
import { SessionAnswers } from "./SessionAnswers.ts";
import { WorkbookExchange } from "./WorkbookExchange.ts";

/** A piece of a workbook in JSON, with its bytes in base64. */
type PieceRecord = Omit<WorkbookPiece, "bytes"> & { readonly bytes: string };

/** Opens workbooks that a session's server keeps. */
export class SpreadsheetSessionHost extends SessionHost {
  constructor() {
    super(DocumentKind.XLS);
  }

  protected override async load(info: SessionInfo): Promise<OfflineDocument> {
    // Gathers the pieces of all chunks in the order of their arrival, as unpacking starts only
    // when the last one is there.
    const pieces: WorkbookPiece[] = [];
    for await (const records of this.downloadChunks(info)) {
      for (const { bytes, ...piece } of records as readonly PieceRecord[]) {
        pieces.push({ ...piece, bytes: fromBase64(bytes) });
      }
    }
    const { model } = await runInLongSlices(unpackWorkbook(pieces));
    // Opening calculates at once, and that has to be heard of.
    const exchange = new WorkbookExchange(
      () => editingSession.sync?.scheduleSending(),
      () => outsideAnswers.as(SessionAnswers).importedRanges,
    );
    // Both are registered before the workbook is shown, so the host already holds them if showing
    // fails.
    this.onDestroy(exchange);
    this.onDestroy(sessionAssets.onRenamed(({ from, record }) => followAsset(from, record)));
    await workbookOpening.show(model);
    return exchange;
  }

  protected override async whenIdle(): Promise<void> {
    await when(() => !busyUser.isBusy);
  }

  protected override get pageOptions(): object {
    return printSnapshotService.captureLayout();
  }

  protected override async copy(): Promise<DocumentCopy> {
    // Edits make a new model and leave this one as it is. What the user does between two slices is
    // therefore missing from the copy, but can't leave it half changed.
    const pieces = await runInSlices(packModel(commandManager.model));
    const records = pieces.map(({ bytes, ...piece }): PieceRecord => ({ ...piece, bytes: toBase64(bytes) }));
    // The first file lists the chunks by name. There is just one, which holds all records.
    return { files: { "chunks.json": ["chunk0.json"], "chunk0.json": records }, assets: addedPictures() };
  }
}
