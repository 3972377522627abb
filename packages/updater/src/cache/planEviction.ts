/** A file that the cache could do without. */
export interface EvictionCandidate {
  kind: "artifact" | "partial";
  id: string;
  size: number;
  lastUsedAt: number;
}

/** The room that the cache takes, and the room that it may take and needs. */
export interface CacheSpace {
  usedBytes: number;
  quotaBytes: number;
  availableBytes: number;
  requiredBytes: number;
}

/** Which files must go, the longest unused first. Even all of them may not be enough. */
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
