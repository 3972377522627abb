import type { DialogProgram } from "./DialogProgram.ts";
import { osascript } from "./osascript.ts";
import { powershell } from "./powershell.ts";
import { zenity } from "./zenity.ts";

const programs: Partial<Record<NodeJS.Platform, DialogProgram>> = { darwin: osascript, win32: powershell };

export function systemDialogs(): DialogProgram {
  return programs[process.platform] ?? zenity;
}
