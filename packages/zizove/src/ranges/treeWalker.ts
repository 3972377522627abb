import type { ModelTreeNode } from "../common/ModelTreeNode.ts";

type Test = (node: ModelTreeNode) => boolean;
type Link = {
  [Name in keyof ModelTreeNode]-?: ModelTreeNode[Name] extends ModelTreeNode | undefined ? Name : never;
}[keyof ModelTreeNode];

interface WalkerOptions {
  /** The walk doesn't go into such a node. */
  readonly checkForStopPropagate?: Test;
}

/** Returns the first node behind `start` that passes a test. That may be an ancestor, which is met on the way up. */
type TreeWalker = (start: ModelTreeNode, test: Test, options?: WalkerOptions) => ModelTreeNode | undefined;

function treeWalker(child: Link, sibling: Link, parent: Link): TreeWalker {
  return (start, test, { checkForStopPropagate } = {}) => {
    let hasComeUp = false;
    for (let node: ModelTreeNode | undefined = start; node; ) {
      const inner: ModelTreeNode | undefined = hasComeUp || checkForStopPropagate?.(node) ? undefined : node[child];
      const next: ModelTreeNode | undefined = inner ?? node[sibling];
      const above: ModelTreeNode | undefined = next ? undefined : node[parent];
      hasComeUp = above !== undefined;
      node = next ?? above;
      if (node && test(node)) return node;
    }
    return undefined;
  };
}

/** These walk the tree as the reader sees it. */
export const forwardWalker = treeWalker("effectiveFirstChild", "effectiveNextSibling", "effectiveParent");
export const backwardWalker = treeWalker("effectiveLastChild", "effectivePrevSibling", "effectiveParent");
