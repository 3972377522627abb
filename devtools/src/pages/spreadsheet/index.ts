import { startEditorDevtools } from "../../start/startEditorDevtools.ts";
import { startServedEditorDevtools } from "../served/startServedEditorDevtools.ts";

/** Lets a developer look into the window of a workbook. The editor hasn't started yet. */
export function startDevtools(): void {
  startEditorDevtools(async () => (await import("./spreadsheetPlugins.ts")).spreadsheetPlugins);
}

/** Lets a developer look into a page in which a server offers a workbook. */
export function startServedDevtools(): Promise<void> {
  return startServedEditorDevtools(
    "spreadsheet",
    async () => (await import("./spreadsheetPlugins.ts")).sharedSpreadsheetPlugins,
  );
}
