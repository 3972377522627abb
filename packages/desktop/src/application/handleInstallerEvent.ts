import { spawn } from "node:child_process";
import { basename, resolve } from "node:path";
import { platformFlags } from "@zorvy/utils";

/** What `Update.exe` must do with the shortcuts after each installer event. */
const SHORTCUT_ACTIONS = new Map([
  ["--squirrel-install", "createShortcut"],
  ["--squirrel-updated", "createShortcut"],
  ["--squirrel-uninstall", "removeShortcut"],
  ["--squirrel-obsolete", undefined],
]);

/** The installer for Windows starts the application to notify it of events. Returns whether this is such a start. */
export function handleInstallerEvent([event = ""]: readonly string[], executable: string): boolean {
  if (!platformFlags.isWindows || !SHORTCUT_ACTIONS.has(event)) return false;
  const action = SHORTCUT_ACTIONS.get(event);
  if (action) {
    const words = [`--${action}=${basename(executable)}`];
    spawn(resolve(executable, "../../Update.exe"), words, { detached: true, stdio: "ignore" }).on("error", () => {});
  }
  return true;
}
