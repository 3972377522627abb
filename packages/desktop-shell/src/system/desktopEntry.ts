import { existsSync } from "node:fs";
import { chmod, mkdir, readFile, rm, writeFile } from "node:fs/promises";
import { dirname, join } from "node:path";
import { menuTexts } from "@zorvy/constants";
import { runProgram } from "./runProgram.ts";
import { setDefaultPrograms } from "./setDefaultPrograms.ts";

const PLAIN_WORD = /^[\p{L}\p{N}_@%+=:,./-]+$/u;

/** The entry of an application in the menus and file types of a Linux desktop. */
export interface DesktopEntry {
  /** The class of its windows. In a package, also the name of the entry's file and icon. */
  application: string;
  /** The name that users see. */
  title: string;
  /** The path of its icon, if no package has installed one. */
  icon?: string;
  /** The program and its arguments. Files are appended to them. */
  command: readonly string[];
  mediaTypes: readonly string[];
}

/** Returns the content of the entry's file, which is the same in a package and in the user's folder. */
export function desktopEntryText({ application, title, icon, command, mediaTypes }: DesktopEntry): string {
  return `[Desktop Entry]
Type=Application
Name=${title}
${menuLines().join("\n")}
Exec=${execLine(command)} %F
Icon=${valueText(icon ?? application)}
MimeType=${mediaTypes.join(";")};
Categories=Office;WordProcessor;Spreadsheet;
StartupWMClass=${application}
`;
}

/** Returns each text in English, which is the default for all other languages, and in each supported language. */
function menuLines(): string[] {
  return Object.entries(menuTexts).flatMap(([key, { en, ...others }]) => [
    `${key}=${en}`,
    ...Object.entries(others).map(([language, text]) => `${key}[${language}]=${text}`),
  ]);
}

/**
 * Adds an application that isn't installed as a package to menus and file managers, as long as the file `program`
 * exists. It becomes the default for its file types unless the user has chosen another program. If a package is
 * installed later, its entry replaces this one.
 */
export async function installDesktopEntry(
  entry: DesktopEntry,
  program: string,
  { dataFolder, settingsFolder }: { dataFolder: string; settingsFolder: string },
): Promise<void> {
  const { application, mediaTypes } = entry;
  const folder = join(dataFolder, "applications");
  const packaged = `${application}.desktop`;
  // With the same name, this entry would hide that of the package.
  const own = `${application}-local.desktop`;
  const path = join(folder, own);
  let hasChanged = await removeOldEntry(join(folder, packaged));
  const systemFolders = (process.env.XDG_DATA_DIRS || "/usr/local/share:/usr/share").split(":");
  const isInstalled = systemFolders.some((folder) => folder && existsSync(join(folder, "applications", packaged)));
  // Users who have only ever used the package keep the default programs of the system.
  const hasOwn = !isInstalled || existsSync(path);
  if (isInstalled) {
    hasChanged = (await remove(path)) || hasChanged;
  } else {
    // The desktop ignores entries whose file isn't executable.
    await chmod(program, 0o755);
    const text = `${desktopEntryText(entry)}TryExec=${valueText(program)}\n`;
    hasChanged = (await update(path, text)) || hasChanged;
  }
  // File managers read an index of the entries. Desktops without this program have no index.
  if (hasChanged) await runProgram("update-desktop-database", [folder]).catch(() => {});
  if (hasOwn) await setDefaultPrograms(isInstalled ? [packaged, own] : [own, packaged], mediaTypes, settingsFolder);
}

/** Returns a command as written in an `Exec` line: escaped once for its arguments, and once for the line. */
export function execLine(command: readonly string[]): string {
  return valueText(commandText(command));
}

/**
 * Returns a command in the format of desktop entries, to which "%f" and similar codes can be added. Only arguments that
 * need quotes get them, because `xdg-open` would take quotes for a part of the program's name.
 */
export function commandText(command: readonly string[]): string {
  return command
    .map((word) => (PLAIN_WORD.test(word) ? word : `"${word.replaceAll(/["`$\\]/g, "\\$&")}"`).replaceAll("%", "%%"))
    .join(" ");
}

function valueText(value: string): string {
  return value.replaceAll("\\", "\\\\").replaceAll("\n", "\\n");
}

/** Earlier versions replaced the package's entry with one that started them from source. */
async function removeOldEntry(path: string): Promise<boolean> {
  const text = await readFile(path, "utf8").catch(() => "");
  return text.includes('"ZORVY_UNPACKAGED=1"') && remove(path);
}

/** Returns whether the file existed. */
async function remove(path: string): Promise<boolean> {
  if (!existsSync(path)) return false;
  await rm(path);
  return true;
}

/**
 * Returns whether the file had to be written. Unchanged files aren't touched, because the desktop would read all
 * entries again.
 */
async function update(path: string, text: string): Promise<boolean> {
  if ((await readFile(path, "utf8").catch(() => undefined)) === text) return false;
  await mkdir(dirname(path), { recursive: true });
  await writeFile(path, text);
  return true;
}
