import { chmod, lstat, mkdir, open } from "node:fs/promises";
import { hasErrorCode, platformFlags } from "@zorvy/utils";
import { FileReadError } from "./openOwnFile.ts";

const PRIVATE_FOLDER = 0o700;

/** Makes a folder that only this user can enter. One that exists is taken over; a link in its place is an error. */
export async function ensureOwnFolder(path: string): Promise<void> {
  await mkdir(path, { mode: PRIVATE_FOLDER }).catch((error) => {
    if (!hasErrorCode(error, "EEXIST")) throw error;
  });
  await checkOwnFolder(path);
  if (!platformFlags.isWindows) await chmod(path, PRIVATE_FOLDER);
}

/** Throws unless the path is a folder itself, and not a link to one. */
export async function checkOwnFolder(path: string): Promise<void> {
  if (!(await lstat(path)).isDirectory()) throw new FileReadError("notOwned", path);
}

/** Brings new, moved and removed names of a folder to the disk. Windows does that itself. */
export async function syncFolder(path: string): Promise<void> {
  if (platformFlags.isWindows) return;
  const folder = await open(path, "r");
  await folder.sync().finally(() => folder.close());
}
