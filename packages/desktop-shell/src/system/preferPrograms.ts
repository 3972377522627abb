import { mkdir, readFile } from "node:fs/promises";
import { dirname, join } from "node:path";
import { atomicWrite, ignoreMissing } from "@zorvy/files";
import { unwrap } from "@zorvy/utils";

const DEFAULTS = "[Default Applications]\n";

/**
 * Lets a Linux desktop open files of these types with the first of the programs that is there, unless the user has
 * chosen another one. The programs are named by their desktop entries, and the one that is there now comes first:
 * `xdg-open` looks at no other where the desktop has no program of its own for that.
 */
export async function preferPrograms(
  programs: readonly [string, ...string[]],
  mediaTypes: readonly string[],
  settingsFolder: string,
): Promise<void> {
  const path = join(settingsFolder, "mimeapps.list");
  // A list that can't be read just now still holds what the user has chosen for all other types.
  const list = (await readFile(path, "utf8").catch(ignoreMissing)) ?? "";
  const changed = withDefaults(list, programs, mediaTypes);
  if (changed === list) return;
  await mkdir(dirname(path), { recursive: true });
  unwrap(await atomicWrite(path, Buffer.from(changed)), (error) => error);
}

/** Whoever has chosen one of the programs by hand gets the others beside it. */
function withDefaults(list: string, programs: readonly string[], mediaTypes: readonly string[]): string {
  const all = list.includes(DEFAULTS) ? list : `${DEFAULTS}${list && `\n${list}`}`;
  const wanted = programs.join(";");
  const extended = all.replace(/(?<==).+$/gm, (chosen) => {
    const names = chosen.split(";").filter(Boolean);
    return names.every((name) => programs.includes(name)) ? wanted : chosen;
  });
  const [section] = extended.slice(extended.indexOf(DEFAULTS) + DEFAULTS.length - 1).split("\n[");
  const missing = mediaTypes.filter((type) => !section!.includes(`\n${type}=`));
  return extended.replace(DEFAULTS, DEFAULTS + missing.map((type) => `${type}=${wanted}\n`).join(""));
}
