/** The entry of the window that shows workbooks. It is this small so that the page shows something at once. */
const { startSpreadsheetEditor, useDesktopApplication } = await import("@zorvy/spreadsheet-editor");
if ("AppSettings" in globalThis) {
  const { useSession } = await import("@zorvy/session-editor/spreadsheet");
  await useSession();
} else await useDesktopApplication();
startSpreadsheetEditor(document.getElementById("root")!);

export {};
