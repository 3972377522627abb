import { compareNodes, type ModelTreeNode } from "@zorvy/zizove";

/**
 * Orders any two nodes of a document: the body first, then headers and footers in traversal order, then all other
 * roots.
 */
export function compareInDocument(a: ModelTreeNode, b: ModelTreeNode): number {
  const [first, second] = [a.closestRoot, b.closestRoot];
  if (first === second) return compareNodes(a, b, true);
  if (first.isRoot || second.isRoot) return first.isRoot ? -1 : 1;
  // Headers may have been added in a different order in each copy of a shared document, so this uses the traversal
  // order.
  const { traversableRoots, localRoots } = a.root;
  for (const story of [...traversableRoots!, ...localRoots!])
    if (story === first || story === second) return story === first ? -1 : 1;
  return 0;
}
