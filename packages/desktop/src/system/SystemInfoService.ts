import { app } from "@zorvy/desktop-shell";
import { service } from "@zorvy/signals";
import { platformFlagsOf } from "@zorvy/utils";
import { readSystemVersion, type SystemVersion } from "./readSystemVersion.ts";

/** The operating system, as described in logs and statistics. */
export interface SystemInfo {
  appVersion: string;
  osFamily: "macOS" | "Windows" | "Linux" | "unknown";
  /** The common name of the version: "14.4", "11" or "Ubuntu 24.04". */
  osVersion: string;
  platform: "macos" | "windows" | "linux" | "other";
  /** The version as reported by the system. */
  version?: string;
  /** Set on Linux only, like the properties below. */
  kernelVersion?: string;
  distribution?: { distro: string; release: string } | null;
  /** "x11" or "wayland". */
  xdgSessionType?: string | null;
  /** The display system that the application was told to use instead of that of the session. */
  ozonePlatform?: string | null;
}

/** Determines the operating system, once. */
export class SystemInfoService {
  readonly #readVersion: () => Promise<SystemVersion>;
  #info: Promise<SystemInfo> | undefined;

  constructor(readVersion: () => Promise<SystemVersion> = readSystemVersion) {
    this.#readVersion = readVersion;
  }

  getInfo(): Promise<SystemInfo> {
    return (this.#info ??= this.#collect());
  }

  async #collect(): Promise<SystemInfo> {
    const unknown = { platform: process.platform, distro: "", release: "", kernel: "" };
    const version = await this.#readVersion().catch(() => unknown);
    const { isMacOS, isWindows, isLinux } = platformFlagsOf(version.platform);
    const { distro, release } = version;
    return {
      appVersion: app.version,
      osFamily: isMacOS ? "macOS" : isWindows ? "Windows" : version.platform === "linux" ? "Linux" : "unknown",
      osVersion: nameVersion(version) || "unknown",
      platform: isMacOS ? "macos" : isWindows ? "windows" : isLinux ? "linux" : "other",
      ...(!isLinux && { version: release }),
      ...(isLinux && {
        kernelVersion: version.kernel,
        distribution: distro ? { distro, release } : null,
        xdgSessionType: process.env.XDG_SESSION_TYPE || null,
        ozonePlatform: /^--ozone-platform=(.+)$/m.exec(process.argv.join("\n"))?.[1] ?? null,
      }),
    };
  }
}

export const systemInfo = service(SystemInfoService);

function nameVersion({ platform, distro, release }: SystemVersion): string {
  if (platform === "linux") return `${distro} ${release}`.trim();
  const [major, minor, build = 0] = /^\d+(?:\.\d+)+$/.test(release) ? release.split(".").map(Number) : [];
  if (major === undefined) return "";
  if (platform === "darwin") return `${major}.${minor}`;
  if (platform !== "win32" || major < 10) return "";
  // Windows 11 still reports version 10, but with higher build numbers.
  return major === 10 ? (build >= 22_000 ? "11" : "10") : String(major);
}
