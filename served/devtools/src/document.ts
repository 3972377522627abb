import { loadSharedPlugins } from "@zorvy/devtools/document";
import { startServedEditorDevtools } from "./startServedEditorDevtools.ts";

/** Starts the developer tools for a text document in a web page. Call it before the editor starts. */
export const startServedDevtools = (): Promise<void> => startServedEditorDevtools("document", loadSharedPlugins);
