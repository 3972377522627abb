import { modelHasher } from "./ModelHasher.ts";
import type { ModelNode } from "./ModelNode.ts";
import { takeTimestamp } from "./modelClock.ts";

type Kind = "snapHash" | "snapHashWithRevisions" | "positionalHash";

/** Digests with the timestamps up to which they are valid. Few nodes have one, so they are stored outside the nodes. */
const kept = new WeakMap<ModelNode, { [K in Kind]?: { text: string; moment: number } }>();

/** Returns the digest of what `read` returns. It is cached until the node changes. */
export function cachedDigest(node: ModelNode, kind: Kind, read: () => unknown): string {
  const known = kept.get(node)?.[kind];
  if (known && node.changedAt <= known.moment) return known.text;
  const text = modelHasher.hash(read());
  kept.set(node, { ...kept.get(node), [kind]: { text, moment: takeTimestamp() } });
  return text;
}
