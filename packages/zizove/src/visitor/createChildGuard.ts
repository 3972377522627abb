import type { KindGuard } from "../common/Identity.ts";
import type { ModelTreeNode } from "../common/ModelTreeNode.ts";
import type { VisitMeta } from "./Walk.ts";

/** Returns a test for the children of one kind of node. A paragraph mark counts as a child. */
export function createChildGuard(
  parent: KindGuard | ((node: ModelTreeNode, meta: VisitMeta) => boolean),
): (node: ModelTreeNode) => boolean {
  const isParent = typeof parent === "function" ? parent : (node: ModelTreeNode) => parent.is(node);
  return (node) => node.parent !== undefined && !node.isSynthetic && isParent(node.parent, {});
}
