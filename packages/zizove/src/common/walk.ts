import type { ModelTreeNode } from "./ModelTreeNode.ts";

/** The next node in the order of the document, sentinels included: the first below this one, else the one after it. */
export function nextInDocument(node: ModelTreeNode): ModelTreeNode | undefined {
  return node.head ?? nextAfter(node);
}

/** The next node in the order of the document that doesn't stand below this one. */
function nextAfter(node: ModelTreeNode): ModelTreeNode | undefined {
  let current: ModelTreeNode | undefined = node;
  while (current && !current.nextSibling) current = current.parent;
  return current?.nextSibling;
}

/** The nodes that begin after one node and before another one of the same tree, sentinels included. */
export function* nodesBetween(from: ModelTreeNode, to: ModelTreeNode): Generator<ModelTreeNode> {
  for (let node = nextInDocument(from); node && node !== to; node = nextInDocument(node)) yield node;
}

/** The node itself or the nearest one above it that passes the test. */
export function findAncestor(node: ModelTreeNode, test: (node: ModelTreeNode) => boolean): ModelTreeNode | undefined {
  let current: ModelTreeNode | undefined = node;
  while (current && !test(current)) current = current.parent;
  return current;
}
