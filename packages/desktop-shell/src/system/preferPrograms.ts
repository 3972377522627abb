import { mkdir, readFile } from "node:fs/promises";
import { dirname, join } from "node:path";
import { atomicWrite, ignoreMissing } from "@zorvy/files";
import { unwrap } from "@zorvy/utils";

const DEFAULTS = "[Default Applications]\n";

/**
 * Lets a Linux desktop open files of these types with the first of the programs that is there, unless the user has chosen
 * another one. The programs are named by their desktop entries, which may be installed later.
 */
export async function preferPrograms(
  programs: readonly [string, ...string[]],
  mediaTypes: readonly string[],
  settingsFolder: string,
): Promise<void> {
  const path = join(settingsFolder, "mimeapps.list");
  // A list that can't be read just now still holds what the user has chosen for all other types.
  const list = (await readFile(path, "utf8").catch(ignoreMissing)) ?? "";
  const changed = withDefaults(list, programs.join(";"), programs.at(-1)!, mediaTypes);
  if (changed === list) return;
  await mkdir(dirname(path), { recursive: true });
  unwrap(await atomicWrite(path, Buffer.from(changed)), (error) => error);
}

/** Whoever has chosen the last of the programs by hand gets the others before it. */
function withDefaults(list: string, programs: string, last: string, mediaTypes: readonly string[]): string {
  const all = list.includes(DEFAULTS) ? list : `${DEFAULTS}${list && `\n${list}`}`;
  const extended = all.replaceAll(`=${last}`, `=${programs}`);
  const [section] = extended.slice(extended.indexOf(DEFAULTS) + DEFAULTS.length - 1).split("\n[");
  const missing = mediaTypes.filter((type) => !section!.includes(`\n${type}=`));
  return extended.replace(DEFAULTS, DEFAULTS + missing.map((type) => `${type}=${programs}\n`).join(""));
}
