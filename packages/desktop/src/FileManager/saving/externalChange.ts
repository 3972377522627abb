import { createHash } from "node:crypto";
import { createReadStream } from "node:fs";
import type { FileContents } from "@zorvy/desktop-ipc";
import { FileSystem, fileVersion, isSameVersion } from "@zorvy/files";

/**
 * Whether a file holds something else than it did. One that was only touched, copied or synchronised doesn't, so that users
 * are asked only when there is a change that they could lose.
 */
export async function hasChangedOutside(path: string, known: FileContents | undefined): Promise<boolean> {
  const status = await FileSystem.getStat(path, { bigint: true });
  if (!status.ok || !known) return true;
  if (known.version && isSameVersion(known.version, fileVersion(status.payload))) return false;
  return (await digestOf(path)) !== known.digest;
}

async function digestOf(path: string): Promise<string | undefined> {
  const hash = createHash("sha256");
  try {
    for await (const piece of createReadStream(path)) hash.update(piece);
    return hash.digest("hex");
  } catch {
    return undefined;
  }
}
