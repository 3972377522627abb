/*
 * Turns a fetched manifest into its parsed form plus a cache entry, for both kinds of manifest. A
 * failed fetch is reported with the `unavailable` code, and a failed parse with the `rejected` one
 * after the file has been dropped from the cache.
 */
import type { CacheEntry, FetchedManifest, ManifestError, UpdateError, UpdateErrorCode } from "@zorvy/updater";
import type { Result } from "@zorvy/utils";
import type { UpdateAdapters } from "../UpdateAdapters.ts";
import { logAndUnwrap } from "./UpdateStepContext.ts";

export interface CachedManifest<Kind extends "channelManifest" | "releaseManifest", Manifest> {
  manifest: Manifest;
  entry: CacheEntry<Kind>;
}

/** Parses a downloaded manifest, and removes an invalid one from the cache. */
export async function fetchManifest<
  Kind extends "channelManifest" | "releaseManifest",
  Manifest extends { rawSha256: string },
>(
  metadata: UpdateAdapters["metadata"],
  fetched: Promise<Result<FetchedManifest<Kind>, UpdateError>>,
  read: (bytes: Uint8Array) => Result<Manifest, ManifestError>,
  codes: { unavailable: UpdateErrorCode; rejected: UpdateErrorCode },
  { rejection = "rejected", ...report }: { event: string; rejection?: string; fields?: Record<string, unknown> },
): Promise<CachedManifest<Kind, Manifest>> {
  const { kind, cacheKey, bytes } = await logAndUnwrap(fetched, {
    ...report,
    as: codes.unavailable,
    outcome: "unavailable",
  });
  const parsed = read(bytes);
  if (!parsed.ok) {
    // Removed before the rejection is thrown below, so that the next attempt doesn't find the same
    // bytes in the cache.
    const dropped = await metadata.invalidate({ kind, cacheKey });
    // For a channel manifest, the security failure below is more important than a failure to remove the file.
    if (kind !== "channelManifest") {
      await logAndUnwrap(dropped, { ...report, as: codes.unavailable, context: { action: "invalidate" } });
    }
  }
  const manifest = await logAndUnwrap(parsed, { ...report, as: codes.rejected, outcome: rejection });
  // The digest is the one that the parser reports for the raw bytes. `findCachedRollback` later
  // compares a reparsed manifest with such an entry.
  return { manifest, entry: { kind, cacheKey, size: bytes.length, sha256: manifest.rawSha256 } };
}
