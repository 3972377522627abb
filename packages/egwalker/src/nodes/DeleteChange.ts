import { restoreCut } from "./CutChange.ts";
import type { ReplicaNode } from "./ReplicaNode.ts";
import { TreeChange } from "./TreeChange.ts";
import type { TreeEditor } from "./TreeEditor.ts";

export class DeleteChange extends TreeChange {
  constructor(
    opId: string,
    private readonly node: ReplicaNode,
    /** What had been joined with the node. It goes as well, also when that is undone. */
    private readonly joined: readonly ReplicaNode[],
  ) {
    super(opId);
  }

  override get nodes(): ReplicaNode[] {
    return [this.node, ...this.joined];
  }

  override perform(editor: TreeEditor): void {
    restoreCut(this.node, editor);
    for (const node of [this.node, ...this.joined]) {
      if (node.mergedInto) continue;
      for (const piece of editor.piecesOf(node, this)) editor.journal.write(piece, "isDeleted", true);
    }
  }
}
