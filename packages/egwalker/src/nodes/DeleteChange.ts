import { restoreCut } from "./CutChange.ts";
import { RemovalChange } from "./RemovalChange.ts";
import type { ReplicaNode } from "./ReplicaNode.ts";
import type { TreeEditor } from "./TreeEditor.ts";

/** What goes with a deleted node. Its letters go beside this change, each by itself. */
export interface DeletedContent {
  /** What had been joined with the node. It goes as well, also when that is undone. */
  readonly joined: readonly ReplicaNode[];
  /** The rows and paragraphs in it and what these hold. All structure only shows around what others have written there meanwhile. */
  readonly inner: readonly ReplicaNode[];
}

export class DeleteChange extends RemovalChange {
  constructor(
    opId: string,
    private readonly node: ReplicaNode,
    private readonly content: DeletedContent,
    rejected: readonly ReplicaNode[],
  ) {
    super(opId, rejected);
  }

  override get nodes(): ReplicaNode[] {
    return [...new Set([this.node, ...this.content.joined, ...this.content.inner])];
  }

  override perform(editor: TreeEditor): void {
    restoreCut(this.node, editor);
    for (const node of this.nodes) {
      if (node.mergedInto) continue;
      for (const piece of editor.piecesOf(node, this)) {
        editor.journal.write(piece, "deletedBy", [...piece.deletedBy, this]);
        if (piece.isLent) editor.journal.write(piece, "isLent", false);
      }
    }
  }
}
