/** The entry of the window that shows workbooks. It is this small so that the page shows something at once. */
const { startSpreadsheetEditor } = await import("@zorvy/spreadsheet-editor");
await startSpreadsheetEditor(document.getElementById("root")!);

export {};
