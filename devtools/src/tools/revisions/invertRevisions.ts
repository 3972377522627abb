/*
 * Gathers the tree nodes of the matching revisions first and then exchanges the `ins` and `del`
 * marks on each of them.
 */
import { command, trackingSwitch } from "@zorvy/document-editor/diagnostics";
import { commandManager } from "@zorvy/document-editor/editing";
import { DelRevisionNode, InsRevisionNode, type ModelTreeNode, type RevisionNode } from "@zorvy/zizove";

/**
 * Turns tracked insertions into deletions and vice versa, either those of one revision or all. Authors and dates stay
 * the same.
 */
export const invertRevisions = command({ actionName: "invertRevisions", revisionsDisabled: true }, (id?: string) => {
  const { revisions } = commandManager.document;
  // A node with both marks can be reached through two revisions. The set keeps it once, as a
  // second swap would undo the first.
  const nodes = new Set<ModelTreeNode>();
  for (const [key, revision] of revisions.revisions) {
    if ((id ?? key) !== key || !(InsRevisionNode.is(revision) || DelRevisionNode.is(revision))) continue;
    nodes.add(revision.getTreeNode()!);
  }
  for (const node of nodes) {
    // Both marks are copied before either is written; otherwise the second write would read the
    // result of the first.
    const [ins, del] = [dataOf(node.del), dataOf(node.ins)];
    trackingSwitch.plain.setNodeAsProperty(node, ins, ["ins"]);
    trackingSwitch.plain.setNodeAsProperty(node, del, ["del"]);
  }
});

function dataOf(revision: RevisionNode | undefined) {
  return revision && { id: revision.id, author: revision.author, date: revision.date };
}
