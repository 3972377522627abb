import { startEditorDevtools } from "../../start/startEditorDevtools.ts";

/** Lets a developer look into the window of a text document. The editor hasn't started yet. */
export function startDevtools(): void {
  startEditorDevtools(async () => (await import("./documentPlugins.ts")).documentPlugins);
}

/** Loads what every page with a text document has, wherever that comes from. */
export const loadSharedPlugins = async () => (await import("./documentPlugins.ts")).sharedDocumentPlugins;
