import { mkdir, readFile } from "node:fs/promises";
import { dirname, join } from "node:path";
import { atomicWrite, ignoreMissing } from "@zorvy/files";
import { unwrap } from "@zorvy/utils";

const DEFAULTS = "[Default Applications]\n";

/**
 * Makes the first available program the default for files of these types on a Linux desktop, unless the user has chosen
 * another one. Programs are given by their desktop entries. The first one must be available now, because some versions
 * of `xdg-open` only read the first.
 */
export async function setDefaultPrograms(
  programs: readonly [string, ...string[]],
  mediaTypes: readonly string[],
  settingsFolder: string,
): Promise<void> {
  const path = join(settingsFolder, "mimeapps.list");
  // If the list is only temporarily unreadable, it must not be replaced, as it contains the user's choices for all
  // other types.
  const list = (await readFile(path, "utf8").catch(ignoreMissing)) ?? "";
  const changed = withDefaults(list, programs, mediaTypes);
  if (changed === list) return;
  await mkdir(dirname(path), { recursive: true });
  unwrap(await atomicWrite(path, Buffer.from(changed)), (error) => error);
}

/** If the user has chosen one of the programs manually, the others are added. */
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
