import { documentHost } from "@zorvy/editor-shared";
import { service } from "@zorvy/signals";
import { outsideAnswers } from "@zorvy/spreadsheet-editor/shared";
import { useSessionServices } from "../page/useSessionServices.ts";
import { CellSelectionSharing } from "../presence/cells/CellSelectionSharing.ts";
import { selectionSharing } from "../presence/SelectionSharing.ts";
import { appSettings } from "../settings/AppSettings.ts";
import { useViewerServices } from "../viewer/useViewerServices.ts";
import { SessionAnswers } from "./SessionAnswers.ts";
import { SpreadsheetSessionHost } from "./SpreadsheetSessionHost.ts";
import { SpreadsheetViewerHost } from "./SpreadsheetViewerHost.ts";
import { shareWorkbook } from "./shareWorkbook.ts";

/** Sets up a web page that shows or edits a workbook on a server. Call it before any service is used. */
export async function useSession(): Promise<void> {
  const chooseServices = appSettings().profile === "viewer" ? useSpreadsheetViewer : useSpreadsheetSession;
  chooseServices();
}

function useSpreadsheetSession(): void {
  useSessionServices();
  shareWorkbook();
  service.override(selectionSharing, CellSelectionSharing);
  service.override(documentHost, SpreadsheetSessionHost);
  service.override(outsideAnswers, SessionAnswers);
}

function useSpreadsheetViewer(): void {
  useViewerServices();
  service.override(documentHost, SpreadsheetViewerHost);
}
