/*
 * Maps the running system to the target that updates are chosen by. macOS and Windows are settled
 * from platform and architecture alone, while Linux needs a marker file to tell the package
 * families apart. The marker counts only if its folder passes the ownership check first, then the
 * file, its encoding and its schema. All failures become one error code with a reason, and those
 * that may pass by themselves are marked as retryable.
 */
import type { Stats } from "node:fs";
import { lstat } from "node:fs/promises";
import { join } from "node:path";
import { err, ok, platformFlagsOf, type Result } from "@zorvy/utils";
import * as v from "valibot";
import { UpdateError, type UpdateErrorContext } from "../errors/UpdateError.ts";
import { readOwnFile } from "../files/readOwnFile.ts";
import type { TargetSystem } from "../values.ts";

/** Properties of the running system. Replaced in tests. */
export interface RunningSystem {
  platform: string;
  arch: string;
  configurationFolder: string;
  /** The user id of the administrator, who must own the marker file. */
  administrator: number;
}

const MARKER = "update-target.json";
const MAX_MARKER_BYTES = 256;
/**
 * The name becomes part of a path. Without slashes and with a letter or digit first, a name such
 * as "../editor" can't lead out of the configuration folder.
 */
const NAME = /^[a-z\d][a-z\d._-]{0,127}$/;
/**
 * The write bits of group and others: 0o755 & 0o022 is 0, but 0o775 & 0o022 is 0o020, which is
 * refused.
 */
const WRITABLE_BY_OTHERS = 0o022;

const marker = v.strictObject({
  schemaVersion: v.literal(1),
  platform: v.picklist(["debian", "rpm", "astra"]),
  arch: v.literal("x64"),
});

const runningSystem: RunningSystem = {
  platform: process.platform,
  arch: process.arch,
  configurationFolder: "/etc",
  administrator: 0,
};

/**
 * Returns the kind of system that updates must be made for. On Linux, the installed package contains a marker file with
 * this information, which only the administrator can write.
 */
export async function detectSystemTarget(
  installerName: string,
  system: RunningSystem = runningSystem,
): Promise<Result<TargetSystem, UpdateError>> {
  const { platform, arch } = system;
  const { isMacOS, isWindows } = platformFlagsOf(platform);
  if (!isMacOS && !isWindows && platform !== "linux") return refuse({ platform, arch, reason: "unsupportedPlatform" });
  // Both Mac architectures share one universal installer. Any other falls through to the next
  // check and is refused there.
  if (isMacOS && (arch === "x64" || arch === "arm64")) return ok({ platform: "macos", arch: "universal" });
  if (arch !== "x64") return refuse({ platform, arch, reason: "unsupportedArchitecture" });
  return isWindows ? ok({ platform: "windows", arch }) : readMarker(installerName, system);
}

async function readMarker(
  installerName: string,
  { configurationFolder, administrator }: RunningSystem,
): Promise<Result<TargetSystem, UpdateError>> {
  const fail = (reason: string, cause?: unknown) => refuse({ platform: "linux", reason }, cause);
  // The marker is missing for a moment while the package is being replaced.
  const failForNow = (reason: string, cause: unknown) => refuse({ platform: "linux", reason }, cause, "retryable");
  const isTrusted = ({ uid, mode }: Stats) => uid === administrator && !(mode & WRITABLE_BY_OTHERS);

  if (!NAME.test(installerName)) return fail("invalidInstallerName");
  const folder = join(configurationFolder, installerName);
  try {
    // `lstat` doesn't follow links, so a link to a directory fails `isDirectory`.
    const status = await lstat(folder);
    if (!status.isDirectory() || !isTrusted(status)) return fail("invalidMarkerDirectory");
  } catch (error) {
    return failForNow("markerUnavailable", error);
  }
  const stored = await readOwnFile(join(folder, MARKER), MAX_MARKER_BYTES, { isTrusted });
  if (!stored.ok) {
    const { problem } = stored.error;
    // Wrong ownership or size won't change by waiting, so these are final, unlike the read
    // problems below.
    if (problem === "notOwned" || problem === "size") return fail("invalidMarkerFile", stored.error);
    const reason = problem === "incomplete" ? "incompleteMarkerRead" : "markerUnavailable";
    return failForNow(reason, stored.error);
  }
  let value: unknown;
  try {
    // With `fatal`, malformed UTF-8 throws instead of turning into replacement characters that
    // JSON strings would accept.
    value = JSON.parse(new TextDecoder("utf-8", { fatal: true }).decode(stored.payload));
  } catch (error) {
    return fail("invalidMarkerEncoding", error);
  }
  // The schema is strict, so an additional property is refused like a wrong value.
  const parsed = v.safeParse(marker, value);
  return parsed.success ? ok({ platform: parsed.output.platform, arch: parsed.output.arch }) : fail("invalidMarker");
}

function refuse(context: UpdateErrorContext, cause?: unknown, retryability?: "retryable"): Result<never, UpdateError> {
  return err(new UpdateError("SYSTEM_TARGET_UNAVAILABLE", context, cause, retryability));
}
