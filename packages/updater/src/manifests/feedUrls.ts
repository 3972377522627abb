import type { UpdaterConfig } from "../config/UpdaterConfig.ts";
import type { TargetSystem } from "../values.ts";
import { ManifestError } from "./ManifestError.ts";

const MAX_URL_LENGTH = 2048;

/** Returns the address of the manifest with the newest release of a channel. */
export function channelManifestUrl(
  { updateOrigin, identity }: UpdaterConfig,
  channel: string,
  target: TargetSystem,
): string {
  return updateOrigin + channelManifestPath(identity.edition, channel, target);
}

/** Returns the address of a release's manifest. */
export function releaseManifestUrl(
  { updateOrigin, identity }: UpdaterConfig,
  version: string,
  target: TargetSystem,
): string {
  return updateOrigin + releasePath(identity.edition, version, target, "manifest.json");
}

export function channelManifestPath(edition: string, channel: string, { platform, arch }: TargetSystem): string {
  return `/channels/${edition}/${channel}/${platform}/${arch}/manifest.json`;
}

/** Returns the path of a file that belongs to a release. */
export function releasePath(
  edition: string,
  version: string,
  { platform, arch }: TargetSystem,
  fileName: string,
): string {
  return `/releases/${edition}/${version}/${platform}/${arch}/${fileName}`;
}

/**
 * Validates an address in a manifest, for a file whose path is known. Returns the expected address instead of the given
 * one. Throws a `ManifestError` if they differ.
 */
export function resolveReleaseUrl(url: string, expectedPath: string, updateOrigin: string): string {
  const isAddress = /^(?:\/(?!\/)|https:\/\/)/.test(url) && !url.includes("\\") && url.length <= MAX_URL_LENGTH;
  const parsed = isAddress && URL.canParse(url, updateOrigin) ? new URL(url, updateOrigin) : undefined;
  const isExpected =
    parsed?.origin === updateOrigin &&
    parsed.pathname === expectedPath &&
    !(parsed.username || parsed.password || parsed.search || parsed.hash);
  if (!isExpected) throw new ManifestError("INVALID_URL", { scope: "releasePath" });
  return updateOrigin + expectedPath;
}
