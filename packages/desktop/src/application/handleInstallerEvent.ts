import { spawn } from "node:child_process";
import { basename, resolve } from "node:path";
import { platformFlags } from "@zorvy/utils";

/** What the installer's own program is asked to do with the shortcuts, for each of its events. */
const SHORTCUT_ACTIONS = new Map([
  ["--squirrel-install", "createShortcut"],
  ["--squirrel-updated", "createShortcut"],
  ["--squirrel-uninstall", "removeShortcut"],
  ["--squirrel-obsolete", undefined],
]);

/** The installer for Windows starts the program to tell it what has happened. Returns whether this is such a start. */
export function handleInstallerEvent([event = ""]: readonly string[], executable: string): boolean {
  if (!platformFlags.isWindows || !SHORTCUT_ACTIONS.has(event)) return false;
  const action = SHORTCUT_ACTIONS.get(event);
  if (action) {
    const words = [`--${action}=${basename(executable)}`];
    spawn(resolve(executable, "../../Update.exe"), words, { detached: true, stdio: "ignore" }).on("error", () => {});
  }
  return true;
}
