import { compareRleKeys, VError } from "@zorvy/utils";
import type { ModelTreeNode } from "./ModelTreeNode.ts";

/** The results of comparisons. */
export const Ordering = { LT: -1, EQ: 0, GT: 1 } as const;
export type Ordering = (typeof Ordering)[keyof typeof Ordering];

/** A position in the document: a node, and the number of characters in it before the position. */
export interface NodePosition {
  readonly node: ModelTreeNode;
  readonly index: number;
}

function order(difference: number): Ordering {
  return difference < 0 ? Ordering.LT : difference > 0 ? Ordering.GT : Ordering.EQ;
}

/**
 * Returns the nearest node that contains both nodes, and the paths from it down to each. A path is empty if the node
 * itself contains the other.
 */
export function findCommonParent(a: ModelTreeNode, b: ModelTreeNode) {
  const above = new Set<ModelTreeNode>();
  for (let node: ModelTreeNode | undefined = a; node; node = node.parent) above.add(node);
  const chainTo: ModelTreeNode[] = [];
  let parent: ModelTreeNode | undefined = b;
  while (parent && !above.has(parent)) {
    chainTo.push(parent);
    parent = parent.parent;
  }
  if (!parent) throw new VError("Cannot find common parent of nodes from different trees");
  const chainFrom: ModelTreeNode[] = [];
  for (let node = a; node !== parent; node = node.parent!) chainFrom.push(node);
  return { parent, chainFrom: chainFrom.reverse(), chainTo: chainTo.reverse() };
}

/**
 * Orders the separate texts of a document: the body first, then headers, footers and comments in the order of
 * traversal.
 */
export function compareRoots(a: ModelTreeNode, b: ModelTreeNode): Ordering {
  const place = (root: ModelTreeNode) => {
    if (root.isRoot) return Number.MIN_SAFE_INTEGER;
    const index = root.root.traversableRoots?.indexOf(root) ?? -1;
    if (index < 0) throw new VError("Cannot order root nodes. Nodes are not in traversable roots");
    return index;
  };
  return order(place(a) - place(b));
}

/**
 * Orders two nodes by their start in the document. With `allowNested`, a node comes after an ancestor, provided that
 * the offset in the ancestor is 0.
 */
export function compareNodes(
  a: ModelTreeNode,
  b: ModelTreeNode,
  allowNested = false,
  offsetA = 0,
  offsetB = 0,
): Ordering {
  if (a === b) return Ordering.EQ;
  // Used to sort long lists, so it doesn't build the paths as `findCommonParent` does.
  const deeper = depthOf(a) - depthOf(b);
  let [fromA, fromB] = [a, b];
  for (let step = 0; step < deeper; step++) fromA = fromA.parent!;
  for (let step = 0; step > deeper; step--) fromB = fromB.parent!;
  if (fromA !== fromB) {
    while (fromA.parent !== fromB.parent) [fromA, fromB] = [fromA.parent!, fromB.parent!];
    return fromA.parent ? order(compareRleKeys(fromA.index, fromB.index)) : compareRoots(a.closestRoot, b.closestRoot);
  }
  if (!allowNested || (deeper > 0 ? offsetB : offsetA) !== 0) {
    throw new VError("Cannot order nested nodes. Use findCommonParent to get their relationship");
  }
  return order(deeper);
}

function depthOf(node: ModelTreeNode): number {
  let depth = 0;
  for (let above = node.parent; above; above = above.parent) depth++;
  return depth;
}

export function comparePositions(x: NodePosition, y: NodePosition): Ordering {
  if (x.node === y.node) return order(x.index - y.index);
  return compareNodes(x.node, y.node, true, x.index, y.index);
}
