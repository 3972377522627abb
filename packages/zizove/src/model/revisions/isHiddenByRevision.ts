import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";

/**
 * Whether a node isn't displayed, because it was inserted and the original document is displayed, or because it was
 * deleted and the final one is.
 */
export function isHiddenByRevision(node: ModelTreeNode): boolean {
  const { ins, del } = node;
  if ((!ins && !del) || !node.hasRoot) return false;
  const { revisions } = node.root;
  return Boolean((ins && revisions?.hidesInsertions) || (del && revisions?.hidesDeletions));
}

/** Whether a node is hidden, or displayed as deleted. Such a node doesn't count as content. */
export function isHiddenOrDeleted(node: ModelTreeNode): boolean {
  return isHiddenByRevision(node) || (node.del !== undefined && !node.root.revisions?.hidesInsertions);
}
