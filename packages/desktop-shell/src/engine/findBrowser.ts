import { join } from "node:path";
import { findCommand, isExecutable } from "../system/findCommand.ts";

const LINUX_COMMANDS = ["chromium", "chromium-browser", "google-chrome-stable", "google-chrome", "microsoft-edge"];
const MAC_PROGRAMS = ["Google Chrome", "Chromium", "Microsoft Edge"];
const WINDOWS_PROGRAMS = [
  "Google\\Chrome\\Application\\chrome.exe",
  "Chromium\\Application\\chrome.exe",
  "Microsoft\\Edge\\Application\\msedge.exe",
];

/** The installed browser that shows the windows, or none. `ZORVY_BROWSER` in the environment names another one. */
export function findBrowser(): string | undefined {
  return [process.env.ZORVY_BROWSER, ...candidates()].find((path) => path && isExecutable(path));
}

function candidates(): string[] {
  const { env } = process;
  switch (process.platform) {
    case "win32":
      return [env.ProgramFiles, env["ProgramFiles(x86)"], env.LOCALAPPDATA].flatMap((folder) =>
        folder ? WINDOWS_PROGRAMS.map((program) => join(folder, program)) : [],
      );
    case "darwin":
      return ["/Applications", join(env.HOME ?? "", "Applications")].flatMap((folder) =>
        MAC_PROGRAMS.map((name) => join(folder, `${name}.app`, "Contents/MacOS", name)),
      );
    default:
      return LINUX_COMMANDS.flatMap((name) => findCommand(name) ?? []);
  }
}
