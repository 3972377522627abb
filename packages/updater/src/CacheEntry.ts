import * as v from "valibot";
import { digestSchema, positiveCountSchema } from "./values.ts";

/** The kinds of files in the cache. */
export type CacheKind = "channelManifest" | "releaseManifest" | "artifact";

/** A file in the cache, with the values against which each read verifies it. */
export interface CacheEntry<Kind extends CacheKind = CacheKind> {
  kind: Kind;
  cacheKey: string;
  size: number;
  /** The digest of the file's bytes. The cache key is another digest, which also covers the kind. */
  sha256: string;
}

/** Returns the schema of an entry of this kind. */
export function cacheEntryOf<Kind extends CacheKind>(kind: Kind) {
  return v.strictObject({
    kind: v.literal(kind),
    cacheKey: digestSchema,
    size: positiveCountSchema,
    sha256: digestSchema,
  });
}

const cacheEntry = v.variant("kind", [
  cacheEntryOf("channelManifest"),
  cacheEntryOf("releaseManifest"),
  cacheEntryOf("artifact"),
]);

export function isCacheEntry(value: unknown): value is CacheEntry {
  return v.is(cacheEntry, value);
}
