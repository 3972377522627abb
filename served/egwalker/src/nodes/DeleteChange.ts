import { RemovalChange } from "./RemovalChange.ts";
import type { ReplicaNode } from "./ReplicaNode.ts";
import { restoreSplit } from "./SplitChange.ts";
import type { TreeEditor } from "./TreeEditor.ts";

/** Deletes a node. Its characters are deleted separately. */
export class DeleteChange extends RemovalChange {
  constructor(
    opId: string,
    private readonly node: ReplicaNode,
    /**
     * The rows and paragraphs in the node and their content. These are only shown around text that other users have
     * concurrently written into them.
     */
    private readonly inner: readonly ReplicaNode[],
    /**
     * The nodes split off from a text. They stay if the split is undone, because the author hasn't deleted them.
     */
    private readonly cutOff: readonly ReplicaNode[],
  ) {
    super(opId);
  }

  override get nodes(): ReplicaNode[] {
    const named = [this.node, ...this.inner];
    return [...new Set(named.flatMap((node) => [node, ...(this.joined?.get(node) ?? [])]))];
  }

  override perform(editor: TreeEditor): void {
    for (const node of this.node.isText ? this.cutOff : []) restoreSplit(node, editor);
    const pieces = this.nodes.flatMap((node) => (node.mergedInto && !node.isText ? [] : editor.partsOf(node, this)));
    for (const piece of new Set(pieces)) {
      editor.journal.write(piece, "deletedBy", [...piece.deletedBy, this]);
      if (piece.isLent) editor.journal.write(piece, "isLent", false);
    }
  }
}
