import { existsSync } from "node:fs";
import { mkdir, readFile, writeFile } from "node:fs/promises";
import { dirname, join } from "node:path";
import { runProgram } from "./runProgram.ts";

/** How a Linux desktop knows an application that opens files. */
export interface DesktopEntry {
  /** Names the entry's file, the icon and the class of the windows. */
  application: string;
  /** What the user reads. */
  title: string;
  /** The program and its arguments; files come last. */
  command: readonly string[];
  mediaTypes: readonly string[];
}

/** The text of the entry, which is the same in a package and among the user's data. */
export function desktopEntryText({ application, title, command, mediaTypes }: DesktopEntry): string {
  return `[Desktop Entry]
Type=Application
Name=${title}
Exec=${execLine(command)} %F
Icon=${application}
MimeType=${mediaTypes.join(";")};
Categories=Office;WordProcessor;Spreadsheet;
StartupWMClass=${application}
`;
}

/**
 * Lets menus and file managers offer the application, unless a package has seen to that. `icon` is the path of an SVG
 * file. Which program opens a type by default stays the user's choice.
 */
export async function installDesktopEntry(entry: DesktopEntry, icon: string, dataFolder: string): Promise<void> {
  const name = join("applications", `${entry.application}.desktop`);
  const systemFolders = (process.env.XDG_DATA_DIRS || "/usr/local/share:/usr/share").split(":");
  if (systemFolders.some((folder) => folder && existsSync(join(folder, name)))) return;
  const iconPath = join(dataFolder, "icons/hicolor/scalable/apps", `${entry.application}.svg`);
  await update(iconPath, await readFile(icon, "utf8"));
  if (!(await update(join(dataFolder, name), desktopEntryText(entry)))) return;
  // File managers read an index of the entries. A desktop that lacks this program has none.
  await runProgram("update-desktop-database", [join(dataFolder, "applications")]).catch(() => {});
}

/** A command as an `Exec` line has it: escaped once for its words, and once for the line. */
export function execLine(command: readonly string[]): string {
  return commandText(command).replaceAll("\\", "\\\\").replaceAll("\n", "\\n");
}

/** A command as a desktop reads it, to which "%f" and its like can be added. */
export function commandText(command: readonly string[]): string {
  return command.map((word) => `"${word.replaceAll(/["`$\\]/g, "\\$&").replaceAll("%", "%%")}"`).join(" ");
}

/** Returns whether the file had to be written. The desktop reads all entries again when one is touched. */
async function update(path: string, text: string): Promise<boolean> {
  if ((await readFile(path, "utf8").catch(() => undefined)) === text) return false;
  await mkdir(dirname(path), { recursive: true });
  await writeFile(path, text);
  return true;
}
