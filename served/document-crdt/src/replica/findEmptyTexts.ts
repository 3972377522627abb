import { deletionOf, type NodeRef, type TreeInstruction } from "@zorvy/document-editor/editing";
import { isReadOnlyStory, modelNodeRegistry, TextIdentity } from "@zorvy/zizove";

/**
 * Returns what deletes the texts of which merges have left nothing: each user has deleted a part, or all mark the same words, and the text of
 * one of them has these. Should letters come back into one, it shows again.
 */
export function findEmptyTexts(merged: readonly NodeRef[]): TreeInstruction[] {
  return merged.flatMap((id) => {
    const node = modelNodeRegistry.get(id);
    const isEmpty = node?.hasRoot && TextIdentity.is(node) && !node.length && !isReadOnlyStory(node);
    return isEmpty ? [deletionOf(node)] : [];
  });
}
