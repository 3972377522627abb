import { startEditorDevtools } from "../../start/startEditorDevtools.ts";
import { startServedEditorDevtools } from "../served/startServedEditorDevtools.ts";

/** Lets a developer look into the window of a text document. The editor hasn't started yet. */
export function startDevtools(): void {
  startEditorDevtools(async () => (await import("./documentPlugins.ts")).documentPlugins);
}

/** Lets a developer look into a page in which a server offers a text document. */
export function startServedDevtools(): Promise<void> {
  return startServedEditorDevtools(
    "document",
    async () => (await import("./documentPlugins.ts")).sharedDocumentPlugins,
  );
}
