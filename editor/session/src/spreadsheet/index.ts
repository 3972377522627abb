import { documentHost } from "@zorvy/editor-shared";
import { service } from "@zorvy/signals";
import { outsideAnswers } from "@zorvy/spreadsheet-editor/shared";
import { useSessionServices } from "../page/useSessionServices.ts";
import { CellSelectionSharing } from "../presence/cells/CellSelectionSharing.ts";
import { selectionSharing } from "../presence/SelectionSharing.ts";
import { SessionAnswers } from "./SessionAnswers.ts";
import { SpreadsheetSessionHost } from "./SpreadsheetSessionHost.ts";

/** Makes this a page that edits a workbook with others, on a server. No service may be in use yet. */
export async function useSession(): Promise<void> {
  useSessionServices();
  service.override(selectionSharing, CellSelectionSharing);
  service.override(documentHost, SpreadsheetSessionHost);
  service.override(outsideAnswers, SessionAnswers);
}
