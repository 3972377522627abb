import { startEditorDevtools } from "../../start/startEditorDevtools.ts";

/** Adds the developer tools to the window of a workbook. Must be called before the editor starts. */
export function startDevtools(): void {
  startEditorDevtools(async () => (await import("./spreadsheetPlugins.ts")).spreadsheetPlugins);
}

/** Loads the plugins for workbooks that windows and web pages share. */
export const loadSharedPlugins = async () => (await import("./spreadsheetPlugins.ts")).sharedSpreadsheetPlugins;
