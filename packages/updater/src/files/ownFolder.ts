import { chmod, lstat, mkdir, open } from "node:fs/promises";
import { hasErrorCode, platformFlags } from "@zorvy/utils";
import { FileReadError } from "./openOwnFile.ts";

const PRIVATE_FOLDER = 0o700;

/**
 * Creates a folder that only this user can access. An existing folder is made private. Throws if the path is a link.
 */
export async function ensureOwnFolder(path: string): Promise<void> {
  await mkdir(path, { mode: PRIVATE_FOLDER }).catch((error) => {
    if (!hasErrorCode(error, "EEXIST")) throw error;
  });
  await checkOwnFolder(path);
  if (!platformFlags.isWindows) await chmod(path, PRIVATE_FOLDER);
}

/** Throws unless the path is a folder and not a link. */
export async function checkOwnFolder(path: string): Promise<void> {
  if (!(await lstat(path)).isDirectory()) throw new FileReadError("notOwned", path);
}

/** Syncs the names in a folder to disk after files were created, moved or removed. Windows does that itself. */
export async function syncFolder(path: string): Promise<void> {
  if (platformFlags.isWindows) return;
  const folder = await open(path, "r");
  await folder.sync().finally(() => folder.close());
}
