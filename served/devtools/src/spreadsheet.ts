import { loadSharedPlugins } from "@zorvy/devtools/spreadsheet";
import { startServedEditorDevtools } from "./startServedEditorDevtools.ts";

/** Lets a developer look into a page in which a server offers a workbook. The editor hasn't started yet. */
export const startServedDevtools = (): Promise<void> => startServedEditorDevtools("spreadsheet", loadSharedPlugins);
