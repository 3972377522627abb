import { chmodSync, lstatSync, mkdirSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { ensureFreeSpace } from "./ensureFreeSpace.ts";

/** The space that the browser's profile needs. */
const NEEDED_BYTES = 64 * 1024 * 1024;

/**
 * Creates a folder for the data that the application can't run without, if the user's own folder isn't writable. It is
 * the same at each start. The last of `places` are in memory. Throws if there is no space anywhere.
 */
export function createFallbackFolder(
  name: string,
  places = [tmpdir(), process.env.XDG_RUNTIME_DIR ?? "", "/dev/shm"],
): string {
  for (const place of places) {
    const folder = join(place, `${name}-${process.getuid?.() ?? ""}`);
    try {
      ensureFreeSpace(place, NEEDED_BYTES);
      mkdirSync(folder, { recursive: true, mode: 0o700 });
      // Another user may have created a folder of that name. Changing its permissions fails then.
      if (!lstatSync(folder).isDirectory()) continue;
      chmodSync(folder, 0o700);
      return folder;
    } catch {}
  }
  throw new Error(`There is no room for ${name}`);
}
