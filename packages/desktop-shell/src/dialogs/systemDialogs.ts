/*
 * Picks the dialog program by platform and, outside macOS and Windows, by desktop and installed
 * commands.
 */
import { findCommand } from "../system/findCommand.ts";
import type { DialogProgram } from "./DialogProgram.ts";
import { kdialog } from "./kdialog.ts";
import { osascript } from "./osascript.ts";
import { powershell } from "./powershell.ts";
import { zenity } from "./zenity.ts";

/** The program that shows dialogs on this desktop. */
export function systemDialogs(): DialogProgram {
  if (process.platform === "darwin") return osascript;
  if (process.platform === "win32") return powershell;
  const isPreferred = /KDE|LXQt/.test(process.env.XDG_CURRENT_DESKTOP ?? "") || !findCommand("zenity");
  // KDE without `kdialog` gets `zenity`, which is also the result when neither command is found.
  return isPreferred && findCommand("kdialog") ? kdialog : zenity;
}
