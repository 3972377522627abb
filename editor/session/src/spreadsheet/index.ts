import { documentHost } from "@zorvy/editor-shared";
import { service } from "@zorvy/signals";
import { outsideAnswers } from "@zorvy/spreadsheet-editor/shared";
import { useSessionServices } from "../session/useSessionServices.ts";
import { SessionAnswers } from "./SessionAnswers.ts";
import { SpreadsheetSessionHost } from "./SpreadsheetSessionHost.ts";

/** Makes this a page that edits a workbook with others, on a server. No service may be in use yet. */
export async function useSession(): Promise<void> {
  useSessionServices();
  service.override(documentHost, SpreadsheetSessionHost);
  service.override(outsideAnswers, SessionAnswers);
}
