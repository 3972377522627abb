import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";

/**
 * Whether the reader doesn't see the node: it was inserted, or deleted, and the document is shown as before or after.
 */
export function isHiddenByRevision(node: ModelTreeNode): boolean {
  const { ins, del } = node;
  if ((!ins && !del) || !node.hasRoot) return false;
  const { revisions } = node.root;
  return Boolean((ins && revisions?.hidesInsertions) || (del && revisions?.hidesDeletions));
}

/** Whether the node is no part of what the text says: it is hidden, or struck out. */
export function isLeftOutByRevision(node: ModelTreeNode): boolean {
  return isHiddenByRevision(node) || (node.del !== undefined && !node.root.revisions?.hidesInsertions);
}
