import { basename, resolve } from "node:path";
import type { QuickFolder, QuickFolderRole } from "@zorvy/desktop-ipc";
import { app, userFiles } from "@zorvy/desktop-shell";

/**
 * Returns the user's default folders with their paths. The documents folder is last, because it may contain the others.
 * Desktops without such a folder return the home folder, which is left out.
 */
export function recentFolderRoots(): [role: QuickFolderRole, path: string][] {
  const home = resolve(app.path("home"));
  return (["desktop", "downloads", "documents"] as const)
    .map((role): [QuickFolderRole, string] => [role, resolve(app.path(role))])
    .filter(([, path]) => path !== home);
}

/** Returns the user's default folders in the order of the sidebar, without those that are known to be missing. */
export async function quickFolders(): Promise<QuickFolder[]> {
  const folders = await Promise.all(
    recentFolderRoots().map(async ([role, path]) => {
      return (await userFiles.isFolder(path)) === false ? [] : [{ role, osName: basename(path) }];
    }),
  );
  const order: readonly QuickFolderRole[] = ["desktop", "documents", "downloads"];
  return folders.flat().sort((a, b) => order.indexOf(a.role) - order.indexOf(b.role));
}
