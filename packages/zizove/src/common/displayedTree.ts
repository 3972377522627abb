import { LazyAtom } from "@zorvy/signals";
import type { ModelTreeNode } from "./ModelTreeNode.ts";
import { stampChange } from "./modelClock.ts";

type Node = ModelTreeNode | undefined;

/** The tree as the reader sees it, where tracked changes hide or join nodes. */
export interface DisplayedTree {
  parentOf(node: ModelTreeNode): Node;
  nextSiblingOf(node: ModelTreeNode): Node;
  prevSiblingOf(node: ModelTreeNode): Node;
  inlineNextSiblingOf(node: ModelTreeNode): Node;
  inlinePrevSiblingOf(node: ModelTreeNode): Node;
  firstChildOf(node: ModelTreeNode): Node;
  lastChildOf(node: ModelTreeNode): Node;
  headOf(node: ModelTreeNode): Node;
  tailOf(node: ModelTreeNode): Node;
  childrenOf(node: ModelTreeNode): Iterable<ModelTreeNode>;
  childrenCountOf(node: ModelTreeNode): number;
  /** The paragraph whose properties a displayed paragraph has: of several that became one, not always the first. */
  paragraphStyleSourceOf(paragraph: ModelTreeNode): Node;
  /** The stored children of the node have changed. */
  invalidateContainer(node: ModelTreeNode): void;
}

const atom = new LazyAtom("displayedTree");
let active: DisplayedTree | undefined;

/**
 * The displayed tree while it differs from the stored one, otherwise nothing: then the stored tree is shown as it is.
 */
export function displayedTree(): DisplayedTree | undefined {
  atom.reportObserved();
  return active;
}

export function setDisplayedTree(tree: DisplayedTree | undefined): void {
  if (tree === active) return;
  active = tree;
  stampChange();
  atom.reportChanged();
}
