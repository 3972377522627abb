import type { ModelTreeNode } from "@zorvy/zizove";
import type { PlacedFloat } from "./Float.ts";

/** So often a page is filled anew at most. After that it stays as it is. */
const MOST_ATTEMPTS = 12;

/**
 * Fills a page until the text goes around those floats too that are anchored further down than they stand. Such a float
 * keeps the place that it got first, so that nothing swings back and forth. `fill` gets what `Surroundings` have of
 * that, and returns the floats of the text. Those of its last call hold.
 */
export function settleFloats(
  fill: (pinned: readonly PlacedFloat[], deferred: ReadonlySet<ModelTreeNode>) => readonly PlacedFloat[],
): void {
  let pinned: readonly PlacedFloat[] = [];
  const deferred = new Set<ModelTreeNode>();
  for (let attempt = 0; attempt < MOST_ATTEMPTS; attempt++) {
    const floats = fill(pinned, deferred);
    const lost = pinned.findLast((float) => !floats.includes(float));
    if (lost) {
      deferred.add(lost.layout.node);
      pinned = pinned.filter((float) => float !== lost);
      continue;
    }
    const open = floats.filter(
      (float) => float.reachesBack && !pinned.includes(float) && !deferred.has(float.layout.node),
    );
    if (!open.length) return;
    // Floats that follow the text have their true places only when all before them have theirs.
    const fixed = open.filter(({ followsText }) => !followsText);
    pinned = [...pinned, ...(fixed.length ? fixed : open.slice(0, 1))];
  }
}
