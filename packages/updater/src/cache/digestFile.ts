import { createHash } from "node:crypto";
import type { CacheEntry, CacheKind } from "../CacheEntry.ts";
import { FileReadError, openOwnFile } from "../files/openOwnFile.ts";

const BLOCK = 256 * 1024;

/** Returns the key of a file in the cache: a digest of its kind and its bytes. */
export function cacheKeyOf(kind: CacheKind, bytes: Uint8Array): string {
  return startKey(kind).update(bytes).digest("hex");
}

/** Returns the cache entry for a file of any size. Throws a `FileReadError`. */
export async function digestFile<Kind extends CacheKind>(
  path: string,
  kind: Kind,
  signal?: AbortSignal,
): Promise<CacheEntry<Kind>> {
  const { file, status } = await openOwnFile(path);
  try {
    const key = startKey(kind);
    const digest = createHash("sha256");
    const block = Buffer.allocUnsafe(BLOCK);
    let size = 0;
    for (;;) {
      signal?.throwIfAborted();
      const { bytesRead } = await file.read(block, 0, BLOCK, size);
      if (!bytesRead) break;
      size += bytesRead;
      const bytes = block.subarray(0, bytesRead);
      key.update(bytes);
      digest.update(bytes);
    }
    if (size !== status.size) throw new FileReadError("changed", path);
    return { kind, cacheKey: key.digest("hex"), size, sha256: digest.digest("hex") };
  } finally {
    await file.close();
  }
}

function startKey(kind: CacheKind) {
  return createHash("sha256").update(`${kind}\0`);
}
