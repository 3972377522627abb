import { untracked } from "@zorvy/signals";
import type { ModelNode } from "./ModelNode.ts";

/**
 * Reads something for an observer, which then follows the document as a whole: an answer that is kept, or that depends
 * on very much, tells nobody what it was made of. Ask `isTracking` before, where it matters what a call costs.
 */
export function followDocument<T>(node: ModelNode, read: () => T): T {
  const root = untracked(() => (node.hasRoot ? node.root : undefined));
  if (root) root.observeChanges?.();
  // Outside a document there is nothing to follow yet but the way into one.
  else void node.hasRoot;
  return untracked(read);
}
