import { isDisplayedUnsupportedNode, type ModelTreeNode, nodesBetween } from "@zorvy/zizove";

/**
 * Whether a node holds words, pictures or the like that are meant, which are those that nobody has deleted, or is one
 * of them.
 */
export function holdsWords(node: ModelTreeNode, isMeant = ({ del }: ModelTreeNode) => !del): boolean {
  if (node.isLeaf) return isMeant(node) && !node.isSentinel && (node.length > 0 || isDisplayedUnsupportedNode(node));
  for (const inner of nodesBetween(node.head!, node.tail!)) if (inner.isLeaf && holdsWords(inner, isMeant)) return true;
  return false;
}
