import { DocumentKind } from "@zorvy/constants";
import { printSnapshotService, renderWorkbook, workbookOpening } from "@zorvy/spreadsheet-editor/shared";
import type { DocumentCopy } from "../export/uploadRecoveryCopy.ts";
import { ViewerHost } from "../viewer/ViewerHost.ts";
import { copyWorkbook, readWorkbook } from "./copyWorkbook.ts";

/** Shows workbooks in the viewer. */
export class SpreadsheetViewerHost extends ViewerHost {
  constructor() {
    super(DocumentKind.XLS);
  }

  protected override async load(): Promise<void> {
    await workbookOpening.show(await readWorkbook(this.downloadChunks()));
  }

  protected override loadFonts(): Promise<void> {
    return printSnapshotService.loadFonts();
  }

  protected override copy(): Promise<DocumentCopy> {
    return copyWorkbook();
  }

  /** The user has chosen and seen these pages. The server's own PDF file knows nothing of that. */
  protected override makePdf(signal?: AbortSignal): Promise<Blob | undefined> {
    return renderWorkbook(this.resourceName, signal);
  }
}
