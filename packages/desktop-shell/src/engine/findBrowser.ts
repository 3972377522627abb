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

/** Debian's command is a script that runs a dozen small programs before it starts this one. */
const DEBIAN_COMMAND = "/usr/bin/chromium";
const DEBIAN_PROGRAM = "/usr/lib/chromium/chromium";
/** A browser that runs out of shared memory crashes. */
const SHARED_MEMORY_BYTES = 4e9;

/**
 * Returns the path of the installed browser, or `undefined`. The environment variable `ZORVY_BROWSER` can name another
 * one.
 */
export function findBrowser(): string | undefined {
  return [process.env.ZORVY_BROWSER, ...candidates()].find((path) => path && isExecutable(path));
}

/**
 * Returns the flags that Debian's script, which `findBrowser` skips, would pass to the browser, as far as they are
 * needed.
 */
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
