import { randomUUID } from "node:crypto";
import { open, rename, rm } from "node:fs/promises";
import { dirname, join, parse } from "node:path";
import { logUpdateWarning } from "../log/logUpdateEvent.ts";
import { syncFolder } from "./ownFolder.ts";

const PRIVATE_FILE = 0o600;

/** Creates a private file and syncs it to disk. Throws if the path exists. */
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
 * Creates or replaces a file atomically: after a crash, either the old or the new file is complete. `stem` is the first
 * part of the temporary file's name. The other options are the log events if the temporary file can't be removed or
 * closed.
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
