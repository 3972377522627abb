import { untracked } from "@zorvy/signals";
import type { ModelNode } from "./ModelNode.ts";

/**
 * Runs `read` without tracking, and makes the running observer depend on the whole document instead. For results that
 * are cached, or that depend on very many values. Check `isTracking` first where the cost of this call matters.
 */
export function trackWholeDocument<T>(node: ModelNode, read: () => T): T {
  const root = untracked(() => (node.hasRoot ? node.root : undefined));
  if (root) root.observeChanges?.();
  // Outside a document, the observer only depends on whether the node is inserted into one.
  else void node.hasRoot;
  return untracked(read);
}
