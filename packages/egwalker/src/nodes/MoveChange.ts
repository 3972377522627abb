import { restoreCut } from "./CutChange.ts";
import type { ReplicaNode } from "./ReplicaNode.ts";
import { TreeChange } from "./TreeChange.ts";
import type { TreeEditor, TreePlace } from "./TreeEditor.ts";

/** Moves a node. Of moves that would put two nodes into each other, the later one does nothing. */
export class MoveChange extends TreeChange {
  constructor(
    opId: string,
    private readonly node: ReplicaNode,
    private readonly place: TreePlace,
  ) {
    super(opId);
  }

  override get nodes(): ReplicaNode[] {
    return [];
  }

  override perform(editor: TreeEditor): void {
    const { node, place } = this;
    restoreCut(node, editor);
    if (node.mergedInto) return;
    const moved = editor.chainOf(node, this);
    const [parent, previous] = editor.findPlace(place, this);
    if (previous && moved.includes(previous)) return;
    for (let above: ReplicaNode | undefined = parent; above; above = above.parent) if (moved.includes(above)) return;
    for (const piece of moved) editor.unlink(piece);
    let last = previous;
    for (const piece of moved) {
      editor.link(piece, parent, last);
      last = piece;
    }
  }
}
