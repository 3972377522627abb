import { loadSharedPlugins } from "@zorvy/devtools/document";
import { startServedEditorDevtools } from "./startServedEditorDevtools.ts";

/** Lets a developer look into a page in which a server offers a text document. The editor hasn't started yet. */
export const startServedDevtools = (): Promise<void> => startServedEditorDevtools("document", loadSharedPlugins);
