import { deletionOf, type TreeInstruction } from "@zorvy/document-editor/editing";
import { type DocumentNode, isReadOnlyStory, type ModelTreeNode, TextIdentity } from "@zorvy/zizove";

/**
 * Returns what deletes the texts of which only a tracked change is left: where several users mark the same words, the text of one of them
 * has these. Should letters come back into another one, it shows again.
 */
export function findEmptyChanges({ revisions }: DocumentNode): TreeInstruction[] {
  const empty = new Set<ModelTreeNode>();
  for (const [, revision] of revisions.revisions) {
    const node = revision.getTreeNode();
    if (TextIdentity.is(node) && !node.length && !isReadOnlyStory(node)) empty.add(node);
  }
  return Array.from(empty, deletionOf);
}
