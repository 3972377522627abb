import { chmodSync, lstatSync, mkdirSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { ensureRoom } from "./ensureRoom.ts";

/** What the browser's profile needs. */
const NEEDED_BYTES = 64 * 1024 * 1024;

/**
 * Makes a folder for what the application can't run without, where the user's own folder takes nothing. It is the same
 * at each start. The last places lie in the machine's memory. Throws when there is no room anywhere.
 */
export function makeStandInFolder(
  name: string,
  places = [tmpdir(), process.env.XDG_RUNTIME_DIR ?? "", "/dev/shm"],
): string {
  for (const place of places) {
    const folder = join(place, `${name}-${process.getuid?.() ?? ""}`);
    try {
      ensureRoom(place, NEEDED_BYTES);
      mkdirSync(folder, { recursive: true, mode: 0o700 });
      // Another user of the computer may have made one of that name. Only its owner can change its mode.
      if (!lstatSync(folder).isDirectory()) continue;
      chmodSync(folder, 0o700);
      return folder;
    } catch {}
  }
  throw new Error(`There is no room for ${name}`);
}
