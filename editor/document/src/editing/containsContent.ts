import { isDisplayedUnsupportedNode, type ModelTreeNode, nodesBetween } from "@zorvy/zizove";

/**
 * Whether a node is or contains text, a picture or another visible object for which `isMeant` is true. By default,
 * deleted content doesn't count.
 */
export function containsContent(node: ModelTreeNode, isMeant = ({ del }: ModelTreeNode) => !del): boolean {
  if (node.isLeaf) return isMeant(node) && !node.isSentinel && (node.length > 0 || isDisplayedUnsupportedNode(node));
  for (const inner of nodesBetween(node.head!, node.tail!))
    if (inner.isLeaf && containsContent(inner, isMeant)) return true;
  return false;
}
