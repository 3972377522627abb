/*
 * Describes the running system from a different source on each platform: Node's os module on
 * Windows, a command on macOS and the os-release file elsewhere.
 */
import { execFile } from "node:child_process";
import { readFile } from "node:fs/promises";
import { release, version } from "node:os";
import { promisify } from "node:util";

/** The system's own description, as far as available. */
export interface SystemVersion {
  platform: string;
  distro: string;
  release: string;
  kernel: string;
}

const OS_RELEASE_PATH = "/etc/os-release";

export async function readSystemVersion(): Promise<SystemVersion> {
  const { platform } = process;
  const kernel = release();
  if (platform === "win32") return { platform, distro: version(), release: kernel, kernel };
  if (platform === "darwin") {
    const { stdout } = await promisify(execFile)("sw_vers", ["-productVersion"]);
    return { platform, distro: "macOS", release: stdout.trim(), kernel };
  }
  // A missing file reads as empty text, which leaves both fields "" instead of failing.
  const text = await readFile(OS_RELEASE_PATH, "utf8").catch(() => "");
  // The anchor keeps NAME from matching PRETTY_NAME. Surrounding quotes are dropped:
  // VERSION_ID="24.04" gives 24.04.
  const field = (name: string) => new RegExp(`^${name}=["']?(.*?)["']?$`, "m").exec(text)?.[1] ?? "";
  return { platform, distro: field("NAME"), release: field("VERSION_ID"), kernel };
}
