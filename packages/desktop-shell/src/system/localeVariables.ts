import { spawnSync } from "node:child_process";
import { closeSync, existsSync, openSync, readSync } from "node:fs";

const LOCALES = "/usr/lib/locale";
/** The names are at the beginning of the archive, which may be very large. */
const NAMES_LENGTH = 64 * 1024;

/**
 * Returns the variables that a program needs to handle file names in Unicode. If the user's locale isn't installed, or
 * has an old character set, Russian letters would become question marks. The program's language doesn't change.
 */
export function localeVariables(): Record<string, string> {
  return process.platform === "linux" && !writesUnicode() ? unicodeVariables() : {};
}

/** Every start waits for this, so a process is started only if the locale isn't in its usual place. */
function writesUnicode(): boolean {
  const { LC_ALL, LC_CTYPE, LANG } = process.env;
  // The spelling of the locale's name in the system's folder.
  const name = (LC_ALL || LC_CTYPE || LANG || "C").replace(/\.utf-?8/i, ".utf8");
  if (!name.includes(".utf8")) return false;
  if (existsSync(`${LOCALES}/${name}`) || isArchived(name)) return true;
  const { stdout } = spawnSync("locale", ["charmap"], { encoding: "utf8" });
  return !stdout || stdout.trim() === "UTF-8";
}

function isArchived(name: string): boolean {
  try {
    const archive = openSync(`${LOCALES}/locale-archive`, "r");
    const names = Buffer.alloc(NAMES_LENGTH);
    readSync(archive, names);
    closeSync(archive);
    return names.includes(`\0${name}\0`);
  } catch {
    return false;
  }
}

function unicodeVariables(): Record<string, string> {
  const { LANGUAGE, LC_ALL, LC_MESSAGES, LANG } = process.env;
  return { LC_ALL: "C.UTF-8", LANGUAGE: LANGUAGE || LC_ALL || LC_MESSAGES || LANG || "" };
}
