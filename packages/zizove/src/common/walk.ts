import type { ModelTreeNode } from "./ModelTreeNode.ts";

/**
 * Returns the next node in document order, including sentinels: the first child, or else the next node after this one.
 */
export function nextNodeInDocument(node: ModelTreeNode): ModelTreeNode | undefined {
  return node.head ?? nextAfter(node);
}

/** Returns the next node in document order that isn't a descendant of this one. */
function nextAfter(node: ModelTreeNode): ModelTreeNode | undefined {
  let current: ModelTreeNode | undefined = node;
  while (current && !current.nextSibling) current = current.parent;
  return current?.nextSibling;
}

/** Yields the nodes that start after `from` and before `to` in the same tree, including sentinels. */
export function* nodesBetween(from: ModelTreeNode, to: ModelTreeNode): Generator<ModelTreeNode> {
  for (let node = nextNodeInDocument(from); node && node !== to; node = nextNodeInDocument(node)) yield node;
}

/** Returns the nearest node that passes the test, from the node itself upwards. */
export function findAncestor(node: ModelTreeNode, test: (node: ModelTreeNode) => boolean): ModelTreeNode | undefined {
  let current: ModelTreeNode | undefined = node;
  while (current && !test(current)) current = current.parent;
  return current;
}
