import type { ModelTreeNode } from "@zorvy/zizove";
import type { PlacedFloat } from "./Float.ts";

/** Maximum number of times that a page is filled. The last result is kept. */
const MAX_ATTEMPTS = 12;

/**
 * Fills a page repeatedly until text also flows around floats whose anchor is further down. Such a float keeps its
 * first position, to avoid oscillation. `fill` receives the values for `PageSurroundings`, and returns the floats of
 * the text. The result of its last call is the final one.
 */
export function fillUntilFloatsAreStable(
  fill: (pinned: readonly PlacedFloat[], deferred: ReadonlySet<ModelTreeNode>) => readonly PlacedFloat[],
): void {
  let pinned: readonly PlacedFloat[] = [];
  const deferred = new Set<ModelTreeNode>();
  for (let attempt = 0; attempt < MAX_ATTEMPTS; attempt++) {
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
    // The position of floats that move with their text is only known after all previous floats are positioned.
    const fixed = open.filter(({ followsText }) => !followsText);
    pinned = [...pinned, ...(fixed.length ? fixed : open.slice(0, 1))];
  }
}
