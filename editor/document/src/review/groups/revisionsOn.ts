import {
  ChangeRevisionNode,
  DelRevisionNode,
  type ModelTreeNode,
  nodesBetween,
  peekOwnStyles,
  type RevisionNode,
} from "@zorvy/zizove";
import { compareInDocument } from "../../places/compareInDocument.ts";

export type RevisionKind = "ins" | "del" | "change";

export function kindOf(revision: RevisionNode): RevisionKind {
  if (ChangeRevisionNode.is(revision)) return "change";
  return DelRevisionNode.is(revision) ? "del" : "ins";
}

/** The tracked changes of a node itself, those of its formatting among them. */
export function revisionsOn(node: ModelTreeNode): RevisionNode[] {
  return [node.ins, node.del, node.change, peekOwnStyles(node)?.change].filter((revision) => revision?.hasRoot);
}

/** The tracked changes of a node and of all that stands in it. */
export function revisionsIn(node: ModelTreeNode): RevisionNode[] {
  return (node.isLeaf ? [node] : [node, ...nodesBetween(node.head!, node.tail!), node.tail!]).flatMap(revisionsOn);
}

/** The order of the text. One text can have several changes: it doesn't matter which of them came first. */
export function compareRevisions(a: RevisionNode, b: RevisionNode): number {
  return (
    compareInDocument(a.getTreeNode()!, b.getTreeNode()!) ||
    kindOf(b).localeCompare(kindOf(a)) ||
    a.id.localeCompare(b.id)
  );
}
