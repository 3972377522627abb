/*
 * Finds what is needed to return to the running version, preferring files that are already cached.
 * The cache search can end in three ways: manifest and installer, the manifest alone, or nothing.
 * Only the last one leads to the network, where just the manifest is fetched; a missing installer
 * is left to `downloadUpdate`.
 */
import {
  type CacheEntry,
  createUpdateError,
  logUpdateEvent,
  type ManifestContext,
  parseInstalledReleaseManifest,
  type ReleaseManifest,
  releaseManifestUrl,
} from "@zorvy/updater";
import { fetchManifest } from "./fetchManifest.ts";
import type { UpdateStepContext } from "./UpdateStepContext.ts";

/** The files needed to restore the installed version. */
export interface RollbackSource {
  manifest: ReleaseManifest;
  releaseManifest: CacheEntry<"releaseManifest">;
  /** Its installer, unless that must still be downloaded. */
  artifact?: CacheEntry<"artifact">;
}

/** Looks for the installed version in the cache, where the last update left it, and then on the network. */
export async function findRollback(
  scenario: UpdateStepContext,
  context: ManifestContext,
  signal?: AbortSignal,
): Promise<RollbackSource> {
  const { metadata } = scenario.adapters;
  const { version } = scenario.updater.identity;
  const cached = await findCachedRollback(scenario, context, signal);
  logUpdateEvent("rollback.source.selected", { source: cached ? "cache" : "network", version });
  if (cached) return cached;
  const event = "release.manifest.completed";
  const fields = { role: "rollback" };
  const { manifest, entry } = await fetchManifest(
    metadata,
    metadata.fetchInstalledRelease(releaseManifestUrl(context.updater, version, context.target), signal),
    (bytes) => parseInstalledReleaseManifest(bytes, version, context),
    { unavailable: "ROLLBACK_UNAVAILABLE", rejected: "ROLLBACK_MANIFEST_REJECTED" },
    { event, fields },
  );
  const { artifact, rawSha256: sha256 } = manifest;
  logUpdateEvent(event, { ...fields, outcome: "verified", version, artifactBytes: artifact.size, sha256 });
  return { manifest, releaseManifest: entry };
}

async function findCachedRollback(
  { adapters: { metadata, artifacts }, updater, installState }: UpdateStepContext,
  context: ManifestContext,
  signal?: AbortSignal,
): Promise<RollbackSource | undefined> {
  const event = "rollback.cache.revalidation.completed";
  const { version } = updater.identity;
  const { version: cachedVersion, releaseManifest, artifact } = installState.lastKnownGood;
  // The last known good version may differ from the running one, and its files would then restore
  // the wrong version.
  if (cachedVersion !== version || !releaseManifest || !artifact) {
    const has = { hasReleaseManifest: !!releaseManifest, hasArtifact: !!artifact };
    logUpdateEvent(event, { outcome: "unavailable", installedVersion: version, cachedVersion, ...has });
    return;
  }
  const [bytes, installer] = await Promise.all([
    metadata.revalidate(releaseManifest),
    artifacts.revalidate(artifact, signal),
  ]);
  const fail = (failureKind: string, cause?: unknown) =>
    createUpdateError("ROLLBACK_UNAVAILABLE", { failureKind, action: "revalidateCachedRollback" }, cause);
  // A success adds nothing to the list, and a failure adds its error, so the list holds up to two
  // errors.
  const failures = [bytes, installer].flatMap((result) => (result.ok ? [] : result.error));
  // Checked before the results are judged, because a cancelled revalidation may look like a bad
  // file and must not get it removed.
  if (signal?.aborted) throw fail("cancelled", signal.reason);
  // A file that couldn't be read isn't proven bad. The search therefore throws and leaves both
  // cache entries in place.
  const unread = failures.find(({ context }) => context.cacheOperation === "read");
  if (unread) {
    logUpdateEvent(event, { outcome: "readFailed" }, "warn", unread);
    throw fail("cache", unread);
  }
  const artifactCode = installer.ok ? null : installer.error.code;
  // A failed revalidation is passed on as the result, so the next condition covers unusable bytes
  // and an unparsable manifest alike.
  const manifest = bytes.ok ? parseInstalledReleaseManifest(bytes.payload, version, context) : bytes;
  if (!manifest.ok || manifest.payload.rawSha256 !== releaseManifest.sha256) {
    const rejection = bytes.ok
      ? { outcome: "manifestMismatch", installedVersion: version }
      : { outcome: "cacheRejected", metadataCode: bytes.error.code, artifactCode };
    logUpdateEvent(event, rejection, "warn");
    // The installer goes too, since without its manifest there is nothing to check it against.
    await Promise.all([metadata.invalidate(releaseManifest), artifacts.invalidate(artifact)]);
    return;
  }
  const found: RollbackSource = { manifest: manifest.payload, releaseManifest };
  const { size, sha256 } = found.manifest.artifact;
  // An intact installer isn't enough: its entry must also have the size and digest that the
  // manifest names. An entry of 80 bytes is dropped if the manifest says 90.
  if (!installer.ok || artifact.size !== size || artifact.sha256 !== sha256) {
    logUpdateEvent(event, { outcome: "artifactRejected", artifactCode }, "warn");
    await artifacts.invalidate(artifact);
    // The manifest is still good, so it is returned without `artifact`, and `downloadUpdate`
    // fetches the installer alone.
    return found;
  }
  logUpdateEvent(event, { outcome: "success", version, artifactBytes: size });
  return { ...found, artifact };
}
