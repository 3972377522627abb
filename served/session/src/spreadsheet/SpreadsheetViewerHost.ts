/*
 * Supplies the spreadsheet steps of a viewer: the downloaded chunks become a workbook that is
 * shown, and fonts, copy and PDF come from the shared spreadsheet services, while the base class
 * decides when each step runs.
 */
import { DocumentKind } from "@zorvy/constants";
import { printSnapshotService, renderWorkbook, workbookOpening } from "@zorvy/spreadsheet-editor/shared";
import type { DocumentCopy } from "../export/uploadRecoveryCopy.ts";
import { ViewerHost } from "../viewer/ViewerHost.ts";
import { copyWorkbook, readWorkbook } from "./copyWorkbook.ts";

export class SpreadsheetViewerHost extends ViewerHost {
  constructor() {
    super(DocumentKind.XLS);
  }

  protected override async load(): Promise<void> {
    // Showing waits for the reading, so if that fails, the promise rejects and `show` isn't
    // called.
    await workbookOpening.show(await readWorkbook(this.downloadChunks()));
  }

  protected override loadFonts(): Promise<void> {
    return printSnapshotService.loadFonts();
  }

  protected override copy(): Promise<DocumentCopy> {
    return copyWorkbook();
  }

  /** Doesn't use the server's PDF file, because that lacks the pages and options that the user has chosen. */
  protected override makePdf(signal?: AbortSignal): Promise<Blob | undefined> {
    return renderWorkbook(this.resourceName, signal);
  }
}
