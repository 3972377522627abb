/** A file that can be removed from the cache. */
export interface EvictionCandidate {
  kind: "artifact" | "partial";
  id: string;
  size: number;
  lastUsedAt: number;
}

/** The current size of the cache, its limit, and the free and required disk space. */
export interface CacheSpace {
  usedBytes: number;
  quotaBytes: number;
  availableBytes: number;
  requiredBytes: number;
}

/** Returns the files to remove, least recently used first. Removing all of them may still not free enough space. */
export function planEviction(candidates: readonly EvictionCandidate[], space: CacheSpace): EvictionCandidate[] {
  const byUse = candidates.toSorted(
    (a, b) => a.lastUsedAt - b.lastUsedAt || compare(a.kind, b.kind) || compare(a.id, b.id),
  );
  let freed = 0;
  return byUse.filter(({ size }) => {
    const isEnough = space.usedBytes - freed <= space.quotaBytes && space.availableBytes + freed >= space.requiredBytes;
    if (!isEnough) freed += size;
    return !isEnough;
  });
}

function compare(a: string, b: string): number {
  return a < b ? -1 : Number(a > b);
}
