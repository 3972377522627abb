import paths from "node:path";
import type { RecentFileEntry } from "@zorvy/desktop-ipc";
import { app } from "@zorvy/desktop-shell";
import { type FileResult, FileSystem } from "@zorvy/files";
import { logger } from "@zorvy/signals";
import { ok, platformFlags } from "@zorvy/utils";
import type { FileSettings } from "../SettingsManager/FileSettings.ts";
import { recentFolderRoots } from "./quickFolders.ts";
import { recentLocation } from "./recentLocation.ts";

export const RECENT_FILES_HUB_LIMIT = 20;
const RECENT_FILES_SYSTEM_LIMIT = 5;

/** Returns the most recently opened documents, latest first. Doesn't check whether they still exist. */
export async function listRecentFiles(files: FileSettings, limit: number): Promise<FileResult<RecentFileEntry[]>> {
  const known = await files.loadKnownFiles();
  if (!known.ok) return known;
  const roots = recentFolderRoots();
  const caseInsensitive = platformFlags.isWindows || platformFlags.isMacOS;
  const entries: RecentFileEntry[] = [];
  for (const [path, file] of Object.entries(known.payload).sort(([, a], [, b]) => b.lastOpen - a.lastOpen)) {
    if (entries.length === limit) break;
    const { lastOpen } = file;
    const { name, kind = file.kind } = FileSystem.pathInfo(path);
    if (kind === undefined) continue;
    entries.push({ path, name, kind, lastOpen, location: recentLocation(path, roots, paths, caseInsensitive) });
  }
  return ok(entries);
}

/** Updates the desktop's list of recent documents. */
export async function refreshSystemRecent(files: FileSettings): Promise<void> {
  const recent = await listRecentFiles(files, RECENT_FILES_SYSTEM_LIMIT);
  if (!recent.ok) return;
  // Starts all changes at once, which keeps them in order and prevents others from running between them.
  const changes = [
    app.clearRecentDocuments(),
    ...recent.payload.reverse().map(({ path }) => app.addRecentDocument(path)),
  ];
  await Promise.all(changes).catch((error) => logger.warn("Failed to list the recent documents", "desktop", { error }));
}
