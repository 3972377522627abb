export { startSpreadsheetEditor } from "./startSpreadsheetEditor.tsx";
