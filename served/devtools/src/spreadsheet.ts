import { loadSharedPlugins } from "@zorvy/devtools/spreadsheet";
import { startServedEditorDevtools } from "./startServedEditorDevtools.ts";

/** Starts the developer tools for a workbook in a web page. Call it before the editor starts. */
export const startServedDevtools = (): Promise<void> => startServedEditorDevtools("spreadsheet", loadSharedPlugins);
