import { readFileSync } from "node:fs";
import { homedir, tmpdir } from "node:os";
import { dirname, join, resolve } from "node:path";

export type FolderName =
  | "userData"
  | "resources"
  | "crashDumps"
  | "logs"
  | "temp"
  | "home"
  | "desktop"
  | "documents"
  | "downloads"
  | "executable"
  | "appFolder";

/**
 * Returns the path of a folder for the application with this name. `userData` replaces the default folder for the
 * user's data.
 */
export function findFolder(folder: FolderName, applicationName: string, userData?: string): string {
  const home = homedir();
  switch (folder) {
    case "home":
      return home;
    case "temp":
      return tmpdir();
    case "executable":
      return process.execPath;
    case "appFolder":
      return dirname(dirname(resolve(process.argv[1]!)));
    case "resources":
      return join(findFolder("appFolder", applicationName), "resources");
    case "userData":
      return userData ?? join(settingsFolder(home), applicationName);
    case "logs":
    case "crashDumps":
      return join(findFolder("userData", applicationName, userData), folder);
    case "desktop":
      return userFolder(home, "DESKTOP", "Desktop");
    case "documents":
      return userFolder(home, "DOCUMENTS", "Documents");
    case "downloads":
      return userFolder(home, "DOWNLOAD", "Downloads");
    default:
      throw new Error(`There is no folder "${folder satisfies never}"`);
  }
}

/** The folder in which Linux programs store data that they share. */
export function sharedDataFolder(): string {
  return process.env.XDG_DATA_HOME || join(homedir(), ".local/share");
}

/** The folder for the settings of the user's programs. */
export function settingsFolder(home = homedir()): string {
  if (process.platform === "darwin") return join(home, "Library/Application Support");
  if (process.platform === "win32") return process.env.APPDATA ?? join(home, "AppData/Roaming");
  return process.env.XDG_CONFIG_HOME || join(home, ".config");
}

/** Linux lists the user's folders, whose names are translated, in a file of shell variables. */
function userFolder(home: string, name: string, usual: string): string {
  if (process.platform !== "linux") return join(home, usual);
  try {
    const list = readFileSync(join(settingsFolder(home), "user-dirs.dirs"), "utf8");
    const path = new RegExp(`^XDG_${name}_DIR="(.+)"`, "m").exec(list)?.[1];
    return path ? path.replace("$HOME", home) : join(home, usual);
  } catch {
    return join(home, usual);
  }
}
