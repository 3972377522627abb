import {
  ChangeRevisionNode,
  DelRevisionNode,
  type ModelTreeNode,
  nodesBetween,
  peekOwnStyles,
  type RevisionNode,
} from "@zorvy/zizove";
import { compareInDocument } from "../../positions/compareInDocument.ts";

export type RevisionKind = "ins" | "del" | "change";

export function revisionKindOf(revision: RevisionNode): RevisionKind {
  if (ChangeRevisionNode.is(revision)) return "change";
  return DelRevisionNode.is(revision) ? "del" : "ins";
}

/** Returns the revisions of a node itself, including those of its formatting. */
export function revisionsOn(node: ModelTreeNode): RevisionNode[] {
  return [node.ins, node.del, node.change, peekOwnStyles(node)?.change].filter((revision) => revision?.hasRoot);
}

/** Returns the revisions of a node and its descendants. */
export function revisionsIn(node: ModelTreeNode): RevisionNode[] {
  return (node.isLeaf ? [node] : [node, ...nodesBetween(node.head!, node.tail!), node.tail!]).flatMap(revisionsOn);
}

/** Compares two revisions by document order. For revisions of the same node, the order is arbitrary but stable. */
export function compareRevisions(a: RevisionNode, b: RevisionNode): number {
  return (
    compareInDocument(a.getTreeNode()!, b.getTreeNode()!) ||
    revisionKindOf(b).localeCompare(revisionKindOf(a)) ||
    a.id.localeCompare(b.id)
  );
}
