import type { ModelTreeNode } from "../common/ModelTreeNode.ts";

type Test = (node: ModelTreeNode) => boolean;
type Link = {
  [Name in keyof ModelTreeNode]-?: ModelTreeNode[Name] extends ModelTreeNode | undefined ? Name : never;
}[keyof ModelTreeNode];

export interface WalkerOptions {
  /** The walk ends rather than go up to such a node. */
  readonly scopePredicate?: Test;
  /** The walk doesn't go into such a node. */
  readonly checkForStopPropagate?: Test;
  /** Whether the walk goes on in headers and footers. */
  readonly includeLocalRoots?: boolean;
}

/** Returns the first node behind `start` that passes a test. That may be an ancestor, which is met on the way up. */
export type TreeWalker = (start: ModelTreeNode, test: Test, options?: WalkerOptions) => ModelTreeNode | undefined;

export function treeWalker(child: Link, sibling: Link, parent: Link, roots: "next" | "previous"): TreeWalker {
  return (start, test, { scopePredicate, checkForStopPropagate, includeLocalRoots } = {}) => {
    let hasComeUp = false;
    for (let node: ModelTreeNode | undefined = start; node; ) {
      const inner: ModelTreeNode | undefined = hasComeUp || checkForStopPropagate?.(node) ? undefined : node[child];
      const next: ModelTreeNode | undefined = inner ?? node[sibling];
      const above: ModelTreeNode | undefined = next ? undefined : node[parent];
      if (above && scopePredicate?.(above)) return undefined;
      hasComeUp = above !== undefined;
      node = next ?? above ?? (includeLocalRoots ? neighbourRoot(node, roots) : undefined);
      if (node && test(node)) return node;
    }
    return undefined;
  };
}

/** These walk the tree as the reader sees it. */
export const forwardWalker = treeWalker("effectiveFirstChild", "effectiveNextSibling", "effectiveParent", "next");
export const backwardWalker = treeWalker("effectiveLastChild", "effectivePrevSibling", "effectiveParent", "previous");

function neighbourRoot(
  { closestRoot, root }: ModelTreeNode,
  direction: "next" | "previous",
): ModelTreeNode | undefined {
  const roots = [root, ...(root.traversableRoots ?? [])];
  const index = roots.indexOf(closestRoot);
  return index < 0 ? undefined : roots[index + (direction === "next" ? 1 : -1)];
}
