import { startEditorDevtools } from "../startEditorDevtools.ts";

/** Lets a developer look into the window of a workbook. The editor hasn't started yet. */
export function startDevtools(): void {
  startEditorDevtools(async () => (await import("./spreadsheetPlugins.ts")).spreadsheetPlugins);
}
