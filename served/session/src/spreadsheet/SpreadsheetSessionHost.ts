import { DocumentKind } from "@zorvy/constants";
import type { OfflineDocument, SessionInfo } from "@zorvy/session-client";
import {
  commandManager,
  commentPopupStore,
  followAsset,
  formulaBarStore,
  outsideAnswers,
  printSnapshotService,
  workbookOpening,
} from "@zorvy/spreadsheet-editor/shared";
import { sessionAssets } from "../assets/SessionAssetManager.ts";
import type { DocumentCopy } from "../export/uploadRecoveryCopy.ts";
import { SessionHost } from "../host/SessionHost.ts";
import { offerLostText } from "../offline/offerLostText.ts";
import { editingSession } from "../session/EditingSession.ts";
import { copyWorkbook, readWorkbook } from "./copyWorkbook.ts";
import { SharedFormulaBarStore } from "./following/SharedFormulaBarStore.ts";
import { SessionAnswers } from "./SessionAnswers.ts";
import { WorkbookExchange } from "./WorkbookExchange.ts";

/** Opens workbooks that a session's server keeps. */
export class SpreadsheetSessionHost extends SessionHost {
  constructor() {
    super(DocumentKind.XLS);
  }

  protected override async load(info: SessionInfo): Promise<OfflineDocument> {
    const model = await readWorkbook(this.downloadChunks(info));
    // Opening calculates at once, and that has to be heard of.
    const exchange = new WorkbookExchange(
      () => editingSession.sync?.scheduleSending(),
      () => outsideAnswers.as(SessionAnswers).importedRanges,
    );
    this.onDestroy(exchange);
    commandManager.load(model);
    this.onDestroy(sessionAssets.onRenamed(({ from, record }) => followAsset(from, record)));
    return exchange;
  }

  protected override async show(): Promise<void> {
    await workbookOpening.appear();
    // Others may take away the place for what the user is typing.
    const offer = (text: string) => void (text.trim() && offerLostText(text));
    this.onDestroy(formulaBarStore.as(SharedFormulaBarStore).lostCell(offer));
    this.onDestroy(commentPopupStore.lostText(offer));
  }

  protected override get isWriting(): boolean {
    return formulaBarStore.isTextChanged || commentPopupStore.unsentKeys.length > 0;
  }

  protected override get pageOptions(): object {
    return printSnapshotService.captureLayout();
  }

  protected override loadFonts(): Promise<void> {
    return printSnapshotService.loadFonts();
  }

  protected override copy(): Promise<DocumentCopy> {
    return copyWorkbook();
  }
}
