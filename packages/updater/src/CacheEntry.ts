import * as v from "valibot";
import { digest, positiveCount } from "./values.ts";

/** What the cache keeps. */
export type CacheKind = "channelManifest" | "releaseManifest" | "artifact";

/** A file in the cache, with what it is checked against whenever it is read. */
export interface CacheEntry<Kind extends CacheKind = CacheKind> {
  kind: Kind;
  cacheKey: string;
  size: number;
  /** Of its bytes. The key is another digest, which covers the kind too. */
  sha256: string;
}

/** The schema of an entry of this kind. */
export function cacheEntryOf<Kind extends CacheKind>(kind: Kind) {
  return v.strictObject({ kind: v.literal(kind), cacheKey: digest, size: positiveCount, sha256: digest });
}

const cacheEntry = v.variant("kind", [
  cacheEntryOf("channelManifest"),
  cacheEntryOf("releaseManifest"),
  cacheEntryOf("artifact"),
]);

export function isCacheEntry(value: unknown): value is CacheEntry {
  return v.is(cacheEntry, value);
}
