import { LazyAtom } from "@zorvy/signals";
import type { ModelTreeNode } from "./ModelTreeNode.ts";
import { recordChange } from "./modelClock.ts";

type Node = ModelTreeNode | undefined;

/** The tree as it is displayed, where revisions can hide or join nodes. */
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
  /**
   * Returns the paragraph whose properties a displayed paragraph has. If several paragraphs are displayed as one, this
   * isn't always the first.
   */
  paragraphStyleSourceOf(paragraph: ModelTreeNode): Node;
  /** Must be called after the stored children of a node have changed. */
  invalidateContainer(node: ModelTreeNode): void;
}

const atom = new LazyAtom("displayedTree");
let active: DisplayedTree | undefined;

/** Returns the displayed tree, or `undefined` if the stored tree is displayed as it is. */
export function displayedTree(): DisplayedTree | undefined {
  atom.reportObserved();
  return active;
}

export function setDisplayedTree(tree: DisplayedTree | undefined): void {
  if (tree === active) return;
  active = tree;
  recordChange();
  atom.reportChanged();
}
