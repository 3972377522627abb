export type PlatformFlags = { isMacOS: boolean; isWindows: boolean; isLinux: boolean };

/** Converts a platform name of Node.js to flags. The BSDs and others count as Linux. */
export function platformFlagsOf(platform: string | undefined): PlatformFlags {
  return {
    isMacOS: platform === "darwin",
    isWindows: platform === "win32",
    isLinux: ["linux", "openbsd", "freebsd", "netbsd", "sunos", "aix"].includes(platform ?? ""),
  };
}

/** The system that this process runs on. Renderers have no `process`, so they use `detectOs`. */
export const platformFlags: Readonly<PlatformFlags> = platformFlagsOf(globalThis.process?.platform);
