import type { CacheEntry, FetchedManifest, ManifestError, UpdateError, UpdateErrorCode } from "@zorvy/updater";
import type { Result } from "@zorvy/utils";
import type { UpdateAdapters } from "../UpdateAdapters.ts";
import { take } from "./Scenario.ts";

export interface CachedManifest<Kind extends "channelManifest" | "releaseManifest", Manifest> {
  manifest: Manifest;
  entry: CacheEntry<Kind>;
}

/** Reads a manifest that was fetched, and keeps none in the cache that can't be believed. */
export async function fetchManifest<
  Kind extends "channelManifest" | "releaseManifest",
  Manifest extends { rawSha256: string },
>(
  metadata: UpdateAdapters["metadata"],
  fetched: Promise<Result<FetchedManifest<Kind>, UpdateError>>,
  read: (bytes: Uint8Array) => Result<Manifest, ManifestError>,
  codes: { unavailable: UpdateErrorCode; rejected: UpdateErrorCode },
  report: { event: string; fields?: Record<string, unknown> },
): Promise<CachedManifest<Kind, Manifest>> {
  const { kind, cacheKey, bytes } = await take(fetched, { ...report, as: codes.unavailable, outcome: "unavailable" });
  const parsed = read(bytes);
  if (!parsed.ok) {
    const dropped = metadata.invalidate({ kind, cacheKey });
    await take(dropped, { ...report, as: codes.unavailable, context: { action: "invalidate" } });
  }
  const manifest = await take(parsed, { ...report, as: codes.rejected, outcome: "rejected" });
  return { manifest, entry: { kind, cacheKey, size: bytes.length, sha256: manifest.rawSha256 } };
}
