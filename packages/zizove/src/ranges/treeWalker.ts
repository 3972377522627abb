import type { ModelTreeNode } from "../common/ModelTreeNode.ts";

type Test = (node: ModelTreeNode) => boolean;
type Link = {
  [Name in keyof ModelTreeNode]-?: ModelTreeNode[Name] extends ModelTreeNode | undefined ? Name : never;
}[keyof ModelTreeNode];

interface WalkerOptions {
  /** The walk doesn't go into such a node. */
  readonly checkForStopPropagate?: Test;
  /** The walk ends with what such a node holds. */
  readonly scopePredicate?: Test;
  /** Behind the end of the body, a header, a footer or a comment, the walk goes on with the next of these. */
  readonly includeLocalRoots?: boolean;
}

/** Returns the first node behind `start` that passes a test. That may be an ancestor, which is met on the way up. */
type TreeWalker = (start: ModelTreeNode, test: Test, options?: WalkerOptions) => ModelTreeNode | undefined;

function treeWalker(child: Link, sibling: Link, parent: Link, rootStep: 1 | -1): TreeWalker {
  return (start, test, { checkForStopPropagate, scopePredicate, includeLocalRoots } = {}) => {
    let hasComeUp = false;
    for (let node: ModelTreeNode | undefined = start; node; ) {
      const inner: ModelTreeNode | undefined = hasComeUp || checkForStopPropagate?.(node) ? undefined : node[child];
      const next: ModelTreeNode | undefined = inner ?? node[sibling];
      const above: ModelTreeNode | undefined = next ? undefined : node[parent];
      hasComeUp = above !== undefined;
      if (above && scopePredicate?.(above)) return undefined;
      node = next ?? above ?? (includeLocalRoots ? localRootBeside(node, rootStep) : undefined);
      if (node && test(node)) return node;
    }
    return undefined;
  };
}

function localRootBeside({ closestRoot }: ModelTreeNode, step: 1 | -1): ModelTreeNode | undefined {
  const roots = [...(closestRoot.root.localRoots ?? [])];
  return roots[roots.indexOf(closestRoot) + step];
}

/** These walk the tree as the reader sees it. */
export const forwardWalker = treeWalker("effectiveFirstChild", "effectiveNextSibling", "effectiveParent", 1);
export const backwardWalker = treeWalker("effectiveLastChild", "effectivePrevSibling", "effectiveParent", -1);
