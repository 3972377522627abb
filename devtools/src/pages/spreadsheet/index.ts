import { startEditorDevtools } from "../../start/startEditorDevtools.ts";

/** Lets a developer look into the window of a workbook. The editor hasn't started yet. */
export function startDevtools(): void {
  startEditorDevtools(async () => (await import("./spreadsheetPlugins.ts")).spreadsheetPlugins);
}

/** Loads what every page with a workbook has, wherever that comes from. */
export const loadSharedPlugins = async () => (await import("./spreadsheetPlugins.ts")).sharedSpreadsheetPlugins;
