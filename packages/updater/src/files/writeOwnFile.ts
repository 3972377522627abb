import { randomUUID } from "node:crypto";
import { open, rename, rm } from "node:fs/promises";
import { dirname, join, parse } from "node:path";
import { logUpdateWarning } from "../log/logUpdateEvent.ts";
import { syncFolder } from "./ownFolder.ts";

const PRIVATE_FILE = 0o600;

/** Makes a new file that only this user can read, and brings it to the disk. Throws when anything is there already. */
export async function createOwnFile(
  path: string,
  bytes: Uint8Array,
  closeFailure = "file.close.failed",
): Promise<void> {
  const file = await open(path, "wx", PRIVATE_FILE);
  try {
    await file.writeFile(bytes);
    await file.sync();
  } catch (error) {
    await file.close().catch((failure) => logUpdateWarning(closeFailure, failure));
    throw error;
  }
  await file.close();
}

/**
 * Replaces a file, or makes it, so that after a crash either the old one or the new one is there whole. `stem` begins
 * the name of the temporary file, and the events are for one that stays or can't be closed.
 */
export async function replaceOwnFile(
  path: string,
  bytes: Uint8Array,
  {
    stem = parse(path).name,
    cleanupFailure = "file.temporary.cleanup.failed",
    closeFailure = "file.temporary.close.failed",
  } = {},
): Promise<void> {
  const temporary = join(dirname(path), `.${stem}.${randomUUID()}.tmp`);
  try {
    await createOwnFile(temporary, bytes, closeFailure);
    await rename(temporary, path);
  } catch (error) {
    await rm(temporary, { force: true }).catch((failure) => {
      logUpdateWarning(cleanupFailure, failure);
    });
    throw error;
  }
  await syncFolder(dirname(path));
}
