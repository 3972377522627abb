export { startSpreadsheetEditor, useDesktopApplication } from "./startSpreadsheetEditor.tsx";
