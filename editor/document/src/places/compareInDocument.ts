import { compareNodes, type ModelTreeNode } from "@zorvy/zizove";

/**
 * Orders any two nodes of a document: the body comes first, then headers and footers as they are walked, then all else.
 */
export function compareInDocument(a: ModelTreeNode, b: ModelTreeNode): number {
  const [first, second] = [a.closestRoot, b.closestRoot];
  if (first === second) return compareNodes(a, b, true);
  if (first.isRoot || second.isRoot) return first.isRoot ? -1 : 1;
  // The order in which headers were added differs between the pages of a shared document, so the order in which they
  // are walked counts.
  const { traversableRoots, localRoots } = a.root;
  for (const story of [...traversableRoots!, ...localRoots!])
    if (story === first || story === second) return story === first ? -1 : 1;
  return 0;
}
