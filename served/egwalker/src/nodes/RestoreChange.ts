import { KeepNodeChange } from "./KeepNodeChange.ts";
import type { ReplicaNode } from "./ReplicaNode.ts";
import type { SplitProperties } from "./SplitChange.ts";
import type { TreeEditor, TreePosition } from "./TreeEditor.ts";

/** Restores a deleted node with these properties. */
export class RestoreChange extends KeepNodeChange {
  constructor(
    opId: string,
    node: ReplicaNode,
    private readonly properties: SplitProperties,
    /** `undefined` if the node keeps its position. */
    private readonly place: TreePosition | undefined,
    /**
     * Whether the node still counts as deleted and is only shown temporarily. It keeps its properties, so that changes
     * of other users can still be undone.
     */
    private readonly isLent = false,
  ) {
    super(opId, node);
  }

  override perform(editor: TreeEditor): void {
    const { node, place, properties } = this;
    if (!node.isPlaced) return;
    if (this.isLent) editor.journal.write(node, "isLent", true);
    else {
      super.perform(editor);
      editor.properties.replace(node, properties);
    }
    if (!place) return;
    const [parent, previous] = editor.findPosition(place, this);
    if (previous === node) return;
    for (let above: ReplicaNode | undefined = parent; above; above = above.parent) if (above === node) return;
    editor.unlink(node);
    editor.put([node], place, this, [parent, previous]);
  }
}
