import { startEditorDevtools } from "../../start/startEditorDevtools.ts";

/** Adds the developer tools to the window of a text document. Must be called before the editor starts. */
export function startDevtools(): void {
  startEditorDevtools(async () => (await import("./documentPlugins.ts")).documentPlugins);
}

/** Loads the plugins for text documents that windows and web pages share. */
export const loadSharedPlugins = async () => (await import("./documentPlugins.ts")).sharedDocumentPlugins;
