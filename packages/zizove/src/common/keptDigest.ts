import { modelHasher } from "./ModelHasher.ts";
import type { ModelNode } from "./ModelNode.ts";
import { lookNow } from "./modelClock.ts";

type Kind = "snapHash" | "snapHashWithRevisions" | "positionalHash";

/**
 * Digests that were asked for, and the moments up to which they hold. Hardly a node has any, so they lie beside the
 * nodes.
 */
const kept = new WeakMap<ModelNode, { [K in Kind]?: { text: string; moment: number } }>();

/** The digest of what `read` returns, until something in the node changes. */
export function keptDigest(node: ModelNode, kind: Kind, read: () => unknown): string {
  const known = kept.get(node)?.[kind];
  if (known && node.changedAt <= known.moment) return known.text;
  const text = modelHasher.hash(read());
  kept.set(node, { ...kept.get(node), [kind]: { text, moment: lookNow() } });
  return text;
}
