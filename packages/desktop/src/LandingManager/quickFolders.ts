import { basename, resolve } from "node:path";
import type { QuickFolder, QuickFolderRole } from "@zorvy/desktop-ipc";
import { app, userFiles } from "@zorvy/desktop-shell";

/**
 * The user's usual folders with their paths. That of the documents comes last, for it may hold the others. A desktop
 * that has no such folder names the home folder in its place.
 */
export function recentFolderRoots(): [role: QuickFolderRole, path: string][] {
  const home = resolve(app.path("home"));
  return (["desktop", "downloads", "documents"] as const)
    .map((role): [QuickFolderRole, string] => [role, resolve(app.path(role))])
    .filter(([, path]) => path !== home);
}

/** The user's usual folders in the order of the sidebar, as far as they exist or may exist. */
export async function quickFolders(): Promise<QuickFolder[]> {
  const folders = await Promise.all(
    recentFolderRoots().map(async ([role, path]) => {
      return (await userFiles.isFolder(path)) === false ? [] : [{ role, osName: basename(path) }];
    }),
  );
  const order: readonly QuickFolderRole[] = ["desktop", "documents", "downloads"];
  return folders.flat().sort((a, b) => order.indexOf(a.role) - order.indexOf(b.role));
}
