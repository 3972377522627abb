import { RLEIndexer } from "@zorvy/utils";
import type { ModelTreeNode } from "./ModelTreeNode.ts";

const indexer = new RLEIndexer({ withBounds: true });

/**
 * Generates a key between those of its neighbours for each child that has none. Most siblings are never compared, so
 * keys are generated when the first one is read.
 */
export function indexSiblings(parent: ModelTreeNode): void {
  const { head, tail } = parent;
  if (!head || !tail) return;
  head.existingIndex ??= indexer.generate();
  tail.existingIndex ??= indexer.generate(head.existingIndex);
  let left = head.existingIndex!;
  for (let node: ModelTreeNode = head.nextSibling!; node !== tail; node = node.nextSibling!) {
    if (node.existingIndex === undefined) {
      let end: ModelTreeNode = node.nextSibling!;
      while (end.existingIndex === undefined) end = end.nextSibling!;
      const right = end.existingIndex;
      for (; node !== end; node = node.nextSibling!) {
        left = indexer.generate(left, right);
        node.existingIndex = left;
      }
      if (node === tail) return;
    }
    left = node.existingIndex!;
  }
}
