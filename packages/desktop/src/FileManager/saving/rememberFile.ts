import { app, userFiles } from "@zorvy/desktop-shell";
import type { SettingsManager } from "../../SettingsManager/SettingsManager.ts";
import type { State } from "../State.ts";

/**
 * Puts a document's file among the recent ones, those of the application and those of the desktop, and tidies its
 * folder.
 */
export function rememberFile({ path, documentId, kind, logger }: State, { files }: SettingsManager): void {
  void userFiles.ask("removeLeftovers", path);
  void files.rememberFile(path, { id: documentId, lastOpen: Date.now(), kind });
  app.addRecentDocument(path).catch((error) => logger.warn("Failed to add a recent document", "desktop", { error }));
}
