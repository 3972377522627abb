import { realpath } from "node:fs/promises";
import { basename, dirname, join, resolve } from "node:path";

/** Returns the canonical path of a file, without symbolic links. The file and its folders may be missing. */
export async function resolveFileKey(path: string): Promise<string> {
  const absolute = resolve(path);
  const folder = dirname(absolute);
  try {
    return await realpath(absolute);
  } catch {
    return folder === absolute ? absolute : join(await resolveFileKey(folder), basename(absolute));
  }
}
