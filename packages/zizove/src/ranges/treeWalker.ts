import type { ModelTreeNode } from "../common/ModelTreeNode.ts";

type Test = (node: ModelTreeNode) => boolean;
type Link = {
  [Name in keyof ModelTreeNode]-?: ModelTreeNode[Name] extends ModelTreeNode | undefined ? Name : never;
}[keyof ModelTreeNode];

interface WalkerOptions {
  /** Tests whether to skip the descendants of a node. */
  readonly checkForStopPropagate?: Test;
  /** Tests whether the search must stay within a node. */
  readonly scopePredicate?: Test;
  /** Whether the search continues in the next story, for example from the body to the headers and comments. */
  readonly includeLocalRoots?: boolean;
}

/**
 * Returns the next node after `start` that passes the test. This can be an ancestor: ancestors are tested after their
 * last descendant.
 */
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

/** These follow the tree as it is displayed. */
export const forwardWalker = treeWalker("effectiveFirstChild", "effectiveNextSibling", "effectiveParent", 1);
export const backwardWalker = treeWalker("effectiveLastChild", "effectivePrevSibling", "effectiveParent", -1);
