import { compareNodes, type ModelTreeNode } from "@zorvy/zizove";

/** Orders any two nodes of a document: the body comes first, and then its other stories. */
export function compareInDocument(a: ModelTreeNode, b: ModelTreeNode): number {
  const [first, second] = [a.closestRoot, b.closestRoot];
  if (first === second) return compareNodes(a, b, true);
  if (first.isRoot || second.isRoot) return first.isRoot ? -1 : 1;
  for (const story of a.root.localRoots!) if (story === first || story === second) return story === first ? -1 : 1;
  return 0;
}
