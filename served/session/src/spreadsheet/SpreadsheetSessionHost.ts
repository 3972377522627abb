/*
 * Connects the spreadsheet editor to an editing session. Loading reads the workbook from
 * downloaded chunks, sets up the exchange of edits and only then hands the model to the command
 * manager. Showing waits until the workbook is on display and then starts to listen for texts that
 * the user loses. The remaining overrides answer from the editor's stores and services, and what
 * is registered here ends with the host.
 */
import { DocumentKind } from "@zorvy/constants";
import type { OfflineDocument, SessionInfo } from "@zorvy/session-client";
import {
  commandManager,
  commentPopupStore,
  externalValueProvider,
  formulaBarStore,
  printSnapshotService,
  replaceAssetIdInWorkbook,
  workbookOpening,
} from "@zorvy/spreadsheet-editor/shared";
import { sessionAssets } from "../assets/SessionAssetManager.ts";
import type { DocumentCopy } from "../export/uploadRecoveryCopy.ts";
import { SessionHost } from "../host/SessionHost.ts";
import { offerLostText } from "../offline/offerLostText.ts";
import { editingSession } from "../session/EditingSession.ts";
import { copyWorkbook, readWorkbook } from "./copyWorkbook.ts";
import { SharedFormulaBarStore } from "./following/SharedFormulaBarStore.ts";
import { ServerFunctionResults } from "./ServerFunctionResults.ts";
import { WorkbookExchange } from "./WorkbookExchange.ts";

/** Opens workbooks from the server of their editing session. */
export class SpreadsheetSessionHost extends SessionHost {
  constructor() {
    super(DocumentKind.XLS);
  }

  /**
   * The exchange gets functions instead of values because both can change later: there may be no
   * sync yet, and each connect of the function results creates new imported ranges.
   */
  protected override async load(info: SessionInfo): Promise<OfflineDocument> {
    const model = await readWorkbook(this.downloadChunks(info));
    // Created before the workbook is loaded, because loading starts the calculation, whose results have to be recorded.
    const exchange = new WorkbookExchange(
      () => editingSession.sync?.scheduleSending(),
      () => externalValueProvider.as(ServerFunctionResults).importedRanges,
    );
    this.onDestroy(exchange);
    commandManager.load(model);
    // A renamed asset has to be replaced in the open workbook too, or its cells and drawings would
    // go on referring to the former id.
    this.onDestroy(sessionAssets.onRenamed(({ from, record }) => replaceAssetIdInWorkbook(from, record)));
    return exchange;
  }

  /**
   * A text of nothing but spaces or line breaks is dropped, while any other is offered just as it
   * was typed, with the spaces around it.
   */
  protected override async show(): Promise<void> {
    await workbookOpening.showLoaded();
    // Another user may delete the cell or comment that the user is typing in.
    const offer = (text: string) => void (text.trim() && offerLostText(text));
    this.onDestroy(formulaBarStore.as(SharedFormulaBarStore).lostCell(offer));
    this.onDestroy(commentPopupStore.lostText(offer));
  }

  /**
   * One unsent comment is enough, even when the text in the formula bar is unchanged.
   */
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
