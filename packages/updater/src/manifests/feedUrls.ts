import type { UpdaterConfig } from "../config/UpdaterConfig.ts";
import type { TargetSystem } from "../values.ts";
import { ManifestError } from "./ManifestError.ts";

const MAX_URL_LENGTH = 2048;

/** Where the newest release of a channel is announced. */
export function channelManifestUrl(
  { updateOrigin, identity }: UpdaterConfig,
  channel: string,
  target: TargetSystem,
): string {
  return updateOrigin + channelManifestPath(identity.edition, channel, target);
}

/** Where a release is described. */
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

/** The place of a file that belongs to a release. */
export function releasePath(
  edition: string,
  version: string,
  { platform, arch }: TargetSystem,
  fileName: string,
): string {
  return `/releases/${edition}/${version}/${platform}/${arch}/${fileName}`;
}

/**
 * The address that a manifest gives for a file whose path is known. It is never used as it stands, but put together
 * anew. Throws a `ManifestError` when it leads anywhere else.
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
