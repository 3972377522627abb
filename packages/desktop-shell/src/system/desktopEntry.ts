import { existsSync } from "node:fs";
import { chmod, mkdir, readFile, rm, writeFile } from "node:fs/promises";
import { dirname, join } from "node:path";
import { menuTexts } from "@zorvy/constants";
import { preferPrograms } from "./preferPrograms.ts";
import { runProgram } from "./runProgram.ts";

const PLAIN_WORD = /^[\p{L}\p{N}_@%+=:,./-]+$/u;

/** How a Linux desktop knows an application that opens files. */
export interface DesktopEntry {
  /** Names the class of the windows, and the entry's file and icon in a package. */
  application: string;
  /** What the user reads. */
  title: string;
  /** The path of its icon, if no package has installed one. */
  icon?: string;
  /** The program and its arguments; files come last. */
  command: readonly string[];
  mediaTypes: readonly string[];
}

/** The text of the entry, which is the same in a package and among the user's data. */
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

/**
 * Each text stands once for whoever has none of the languages, which is in English, and once for each other language.
 */
function menuLines(): string[] {
  return Object.entries(menuTexts).flatMap(([key, { en, ...others }]) => [
    `${key}=${en}`,
    ...Object.entries(others).map(([language, text]) => `${key}[${language}]=${text}`),
  ]);
}

/**
 * Lets menus and file managers offer an application that no package has installed, for as long as the file `program` is
 * there. It opens its types unless the user has chosen another program. A package that is installed later takes its
 * place.
 */
export async function installDesktopEntry(
  entry: DesktopEntry,
  program: string,
  { dataFolder, settingsFolder }: { dataFolder: string; settingsFolder: string },
): Promise<void> {
  const { application, mediaTypes } = entry;
  const folder = join(dataFolder, "applications");
  const packaged = `${application}.desktop`;
  // With the name of the package's entry it would take the place of that.
  const own = `${application}-local.desktop`;
  const path = join(folder, own);
  let hasChanged = await removeOldEntry(join(folder, packaged));
  const systemFolders = (process.env.XDG_DATA_DIRS || "/usr/local/share:/usr/share").split(":");
  const isInstalled = systemFolders.some((folder) => folder && existsSync(join(folder, "applications", packaged)));
  // Who has only ever had the package keeps the programs of the system.
  const hasOwn = !isInstalled || existsSync(path);
  if (isInstalled) {
    hasChanged = (await remove(path)) || hasChanged;
  } else {
    // The desktop takes a file that can't be run for none.
    await chmod(program, 0o755);
    const text = `${desktopEntryText(entry)}TryExec=${valueText(program)}\n`;
    hasChanged = (await update(path, text)) || hasChanged;
  }
  // File managers read an index of the entries. A desktop that lacks this program has none.
  if (hasChanged) await runProgram("update-desktop-database", [folder]).catch(() => {});
  if (hasOwn) await preferPrograms(isInstalled ? [packaged, own] : [own, packaged], mediaTypes, settingsFolder);
}

/** A command as an `Exec` line has it: escaped once for its words, and once for the line. */
export function execLine(command: readonly string[]): string {
  return valueText(commandText(command));
}

/**
 * A command as a desktop reads it, to which "%f" and its like can be added. Only words that need quotes have them:
 * `xdg-open` would take these for a part of the program's name.
 */
export function commandText(command: readonly string[]): string {
  return command
    .map((word) => (PLAIN_WORD.test(word) ? word : `"${word.replaceAll(/["`$\\]/g, "\\$&")}"`).replaceAll("%", "%%"))
    .join(" ");
}

function valueText(value: string): string {
  return value.replaceAll("\\", "\\\\").replaceAll("\n", "\\n");
}

/** Earlier versions took the place of the package's entry with one that starts them from their source. */
async function removeOldEntry(path: string): Promise<boolean> {
  const text = await readFile(path, "utf8").catch(() => "");
  return text.includes('"ZORVY_UNPACKAGED=1"') && remove(path);
}

/** Returns whether there was such a file. */
async function remove(path: string): Promise<boolean> {
  if (!existsSync(path)) return false;
  await rm(path);
  return true;
}

/** Returns whether the file had to be written. The desktop reads all entries again when one is touched. */
async function update(path: string, text: string): Promise<boolean> {
  if ((await readFile(path, "utf8").catch(() => undefined)) === text) return false;
  await mkdir(dirname(path), { recursive: true });
  await writeFile(path, text);
  return true;
}
