import type { Kind } from "../common/Identity.ts";
import type { ModelTreeNode } from "../common/ModelTreeNode.ts";
import type { VisitMeta } from "./Walk.ts";

/** Makes a test for the children of one kind of node. The mark that ends a paragraph counts as one. */
export function createChildGuard(
  parent: Kind | ((node: ModelTreeNode, meta: VisitMeta) => boolean),
): (node: ModelTreeNode) => boolean {
  const isParent = typeof parent === "function" ? parent : (node: ModelTreeNode) => parent.is(node);
  return (node) => node.parent !== undefined && !node.isSynthetic && isParent(node.parent, {});
}
