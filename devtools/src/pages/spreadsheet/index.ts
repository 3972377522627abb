import { startEditorDevtools, startServedEditorDevtools } from "../../start/startEditorDevtools.ts";

/** Lets a developer look into the window of a workbook. The editor hasn't started yet. */
export function startDevtools(): void {
  startEditorDevtools(async () => (await import("./spreadsheetPlugins.ts")).spreadsheetPlugins);
}

/** The same in a page that a server serves. */
export function startServedDevtools(): Promise<void> {
  return startServedEditorDevtools(
    "spreadsheet",
    async () => (await import("./spreadsheetPlugins.ts")).sharedSpreadsheetPlugins,
  );
}
