import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";

/** The nearest sibling after the node that takes a place in the text, which bookmarks and the ends of ranges don't. */
export function nextNonEmptySibling(node: ModelTreeNode): ModelTreeNode | undefined {
  let sibling = node.nextSibling;
  while (sibling && !sibling.length) sibling = sibling.nextSibling;
  return sibling;
}

/** The nearest one before it. */
export function prevNonEmptySibling(node: ModelTreeNode): ModelTreeNode | undefined {
  let sibling = node.prevSibling;
  while (sibling && !sibling.length) sibling = sibling.prevSibling;
  return sibling;
}
