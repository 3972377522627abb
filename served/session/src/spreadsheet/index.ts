/*
 * Chooses which implementations stand behind the page's services, by the profile in the app
 * settings. Both ways set up their common services first and then override the document host; the
 * editing one also shares the workbook, the selections and the results of server functions.
 */
import { documentHost } from "@zorvy/editor-shared";
import { service } from "@zorvy/signals";
import { externalValueProvider } from "@zorvy/spreadsheet-editor/shared";
import { setUpSessionServices } from "../page/setUpSessionServices.ts";
import { CellSelectionSharing } from "../presence/cells/CellSelectionSharing.ts";
import { selectionSharing } from "../presence/SelectionSharing.ts";
import { appSettings } from "../settings/AppSettings.ts";
import { setUpViewerServices } from "../viewer/setUpViewerServices.ts";
import { ServerFunctionResults } from "./ServerFunctionResults.ts";
import { SpreadsheetSessionHost } from "./SpreadsheetSessionHost.ts";
import { SpreadsheetViewerHost } from "./SpreadsheetViewerHost.ts";
import { shareWorkbook } from "./shareWorkbook.ts";

/** Sets up a web page that shows or edits a workbook on a server. Call it before any service is used. */
export async function setUpSession(): Promise<void> {
  // Any profile other than "viewer" gets the editing session.
  const chooseServices = appSettings().profile === "viewer" ? useSpreadsheetViewer : useSpreadsheetSession;
  chooseServices();
}

function useSpreadsheetSession(): void {
  setUpSessionServices();
  // This replaces the editor's stores, so it has to run before something uses them, like the
  // overrides below.
  shareWorkbook();
  service.override(selectionSharing, CellSelectionSharing);
  service.override(documentHost, SpreadsheetSessionHost);
  service.override(externalValueProvider, ServerFunctionResults);
}

function useSpreadsheetViewer(): void {
  setUpViewerServices();
  service.override(documentHost, SpreadsheetViewerHost);
}
