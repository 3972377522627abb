import { app, userFiles } from "@zorvy/desktop-shell";
import type { SettingsManager } from "../../SettingsManager/SettingsManager.ts";
import type { State } from "../State.ts";

/**
 * Adds a document's file to the recent files of the application and of the desktop, and removes leftover temporary
 * files from its folder.
 */
export function rememberFile({ path, documentId, kind, logger }: State, { files }: SettingsManager): void {
  void userFiles.ask("removeLeftovers", path);
  void files.rememberFile(path, { id: documentId, lastOpen: Date.now(), kind });
  app.addRecentDocument(path).catch((error) => logger.warn("Failed to add a recent document", "desktop", { error }));
}
