import { statfsSync } from "node:fs";
import { join } from "node:path";
import { findCommand, isExecutable } from "../system/findCommand.ts";

const LINUX_COMMANDS = ["chromium", "chromium-browser", "google-chrome-stable", "google-chrome", "microsoft-edge"];
const MAC_PROGRAMS = ["Google Chrome", "Chromium", "Microsoft Edge"];
const WINDOWS_PROGRAMS = [
  "Google\\Chrome\\Application\\chrome.exe",
  "Chromium\\Application\\chrome.exe",
  "Microsoft\\Edge\\Application\\msedge.exe",
];

/** Debian's command is a script that starts a dozen small programs before this one, and we can do without them. */
const DEBIAN_COMMAND = "/usr/bin/chromium";
const DEBIAN_PROGRAM = "/usr/lib/chromium/chromium";
/** A browser that finds no more room for shared memory crashes. */
const SHARED_MEMORY_BYTES = 4e9;

/** The installed browser that shows the windows, or none. `ZORVY_BROWSER` in the environment names another one. */
export function findBrowser(): string | undefined {
  return [process.env.ZORVY_BROWSER, ...candidates()].find((path) => path && isExecutable(path));
}

/** What the script that `findBrowser` has passed over would have told the browser, as far as it matters to us. */
export function launcherFlags(executable: string): string[] {
  if (executable !== DEBIAN_PROGRAM) return [];
  return ["--enable-gpu-rasterization", ...(hasSharedMemory() ? [] : ["--disable-dev-shm-usage"])];
}

function hasSharedMemory(): boolean {
  try {
    const { bavail, bsize } = statfsSync("/dev/shm");
    return bavail * bsize >= SHARED_MEMORY_BYTES;
  } catch {
    return false;
  }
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
      return LINUX_COMMANDS.flatMap((name) => findCommand(name) ?? []).flatMap((command) =>
        command === DEBIAN_COMMAND ? [DEBIAN_PROGRAM, command] : command,
      );
  }
}
