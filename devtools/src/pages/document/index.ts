import { startEditorDevtools, startServedEditorDevtools } from "../../start/startEditorDevtools.ts";

/** Lets a developer look into the window of a text document. The editor hasn't started yet. */
export function startDevtools(): void {
  startEditorDevtools(async () => (await import("./documentPlugins.ts")).documentPlugins);
}

/** The same in a page that a server serves. */
export function startServedDevtools(): Promise<void> {
  return startServedEditorDevtools(
    "document",
    async () => (await import("./documentPlugins.ts")).sharedDocumentPlugins,
  );
}
