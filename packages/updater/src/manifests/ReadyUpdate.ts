import { err, isNewerVersion, ok, type Result, VError } from "@zorvy/utils";
import { type CacheEntry, isCacheEntry } from "../CacheEntry.ts";
import type { ChannelManifest } from "./ChannelManifest.ts";
import type { ReleaseManifest } from "./ReleaseManifest.ts";

/** A release that is newer than the installed one, with its verified manifests and their cache entries. */
export interface UpdateCandidate {
  channel: ChannelManifest;
  release: ReleaseManifest;
  channelCache: CacheEntry<"channelManifest">;
  releaseCache: CacheEntry<"releaseManifest">;
}

/** A candidate whose installer is in the cache, together with the installer of the installed version for a rollback. */
export interface ReadyUpdate {
  candidate: UpdateCandidate;
  targetArtifact: CacheEntry<"artifact">;
  rollback: {
    version: string;
    manifest: ReleaseManifest;
    releaseManifest: CacheEntry<"releaseManifest">;
    artifact: CacheEntry<"artifact">;
  };
}

export type UpdateModelErrorCode =
  | "MANIFEST_MISMATCH"
  | "CACHE_MISMATCH"
  | "DOWNGRADE_NOT_ALLOWED"
  | "TARGET_CACHE_MISMATCH"
  | "ROLLBACK_CACHE_MISMATCH";

/** The reason why verified manifests and cached files don't form a valid update. */
export class UpdateModelError extends VError {
  override name = "UpdateModelError";

  constructor(readonly code: UpdateModelErrorCode) {
    super(`Updater model rejected: ${code}`, { additional: { code } });
  }
}

/** Combines two manifests to a candidate, if they match and their release is newer than `baseline`. */
export function checkManifestPair(
  channel: ChannelManifest,
  release: ReleaseManifest,
  channelCache: CacheEntry<"channelManifest">,
  releaseCache: CacheEntry<"releaseManifest">,
  baseline: string,
): Result<UpdateCandidate, UpdateModelError> {
  const pointer = channel.release;
  if (release.version !== pointer.version || !isSameProduct(release, { ...channel, product: release.product })) {
    return refuse("MANIFEST_MISMATCH");
  }
  const isCached =
    isEntry(channelCache, "channelManifest", { sha256: channel.rawSha256 }) &&
    isEntry(releaseCache, "releaseManifest", pointer) &&
    pointer.sha256 === release.rawSha256;
  if (!isCached) return refuse("CACHE_MISMATCH");
  if (!isNewerVersion(release.version, baseline)) return refuse("DOWNGRADE_NOT_ALLOWED");
  return ok({ channel, release, channelCache, releaseCache });
}

/** Combines a candidate and its cached installers to an update. `baseline` is the installed version. */
export function checkCachedArtifacts(
  candidate: UpdateCandidate,
  targetArtifact: CacheEntry<"artifact">,
  rollback: ReadyUpdate["rollback"],
  baseline: string,
): Result<ReadyUpdate, UpdateModelError> {
  const { release } = candidate;
  const { version, manifest, releaseManifest, artifact } = rollback;
  if (!isEntry(targetArtifact, "artifact", release.artifact)) return refuse("TARGET_CACHE_MISMATCH");
  const isRollbackCached =
    isEntry(releaseManifest, "releaseManifest", { sha256: manifest.rawSha256 }) &&
    isEntry(artifact, "artifact", manifest.artifact);
  if (!isRollbackCached) return refuse("ROLLBACK_CACHE_MISMATCH");
  if (version !== baseline || manifest.version !== baseline || !isSameProduct(manifest, release)) {
    return refuse("MANIFEST_MISMATCH");
  }
  return ok({ candidate, targetArtifact, rollback });
}

/** Validates a complete update again. */
export function validateReadyUpdate(
  { candidate, targetArtifact, rollback }: ReadyUpdate,
  baseline: string,
): Result<ReadyUpdate, UpdateModelError> {
  const { channel, release, channelCache, releaseCache } = candidate;
  const pair = checkManifestPair(channel, release, channelCache, releaseCache, baseline);
  return pair.ok ? checkCachedArtifacts(pair.payload, targetArtifact, rollback, baseline) : pair;
}

/** Whether two candidates are the same release, offered by the same manifests. */
export function isSameCandidate(a: UpdateCandidate, b: UpdateCandidate): boolean {
  return (
    a.release.version === b.release.version &&
    a.channel.signedSha256 === b.channel.signedSha256 &&
    a.release.rawSha256 === b.release.rawSha256
  );
}

/** Returns the id of an offered release in the log. */
export function offerIdOf(candidate: UpdateCandidate): string {
  return candidate.release.rawSha256;
}

type ProductIdentity = Pick<ReleaseManifest, "product" | "edition" | "platform" | "arch">;

function isSameProduct(a: ProductIdentity, b: ProductIdentity): boolean {
  return a.product === b.product && a.edition === b.edition && a.platform === b.platform && a.arch === b.arch;
}

function isEntry(
  entry: CacheEntry,
  kind: CacheEntry["kind"],
  { size = entry.size, sha256 }: { size?: number; sha256: string },
): boolean {
  return isCacheEntry(entry) && entry.kind === kind && entry.size === size && entry.sha256 === sha256;
}

function refuse(code: UpdateModelErrorCode): Result<never, UpdateModelError> {
  return err(new UpdateModelError(code));
}
