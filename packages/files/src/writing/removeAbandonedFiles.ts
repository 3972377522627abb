import { lstat, readdir, unlink } from "node:fs/promises";
import { dirname, join } from "node:path";
import { logger } from "@zorvy/signals";
import { ignoreMissing } from "../errors/ignoreMissing.ts";
import { resolveFileKey } from "../status/resolveFileKey.ts";
import { isTemporaryName } from "./atomicWrite.ts";

/** Newer temporary files may belong to a running save on another computer. */
const ABANDONED_AFTER_MS = 60 * 60 * 1000;

/** Deletes temporary files that the user's interrupted saves have left in the folder of a file. Never rejects. */
export async function removeAbandonedFiles(path: string): Promise<void> {
  const folder = dirname(await resolveFileKey(path));
  const complain = (error: unknown): never[] => {
    logger.warn("Failed to remove the leftovers of a save", "desktop", { error, additional: { folder } });
    return [];
  };
  for (const name of await readdir(folder).catch(complain)) {
    if (isTemporaryName(name)) await removeIfAbandoned(join(folder, name)).catch(ignoreMissing).catch(complain);
  }
}

async function removeIfAbandoned(path: string): Promise<void> {
  const status = await lstat(path);
  // Windows has no user ids.
  const isOwn = status.uid === (process.getuid?.() ?? status.uid);
  if (status.isFile() && isOwn && Date.now() - status.mtimeMs >= ABANDONED_AFTER_MS) await unlink(path);
}
