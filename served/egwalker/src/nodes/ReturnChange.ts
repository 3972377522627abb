import type { CutProperties } from "./CutChange.ts";
import { KeepChange } from "./KeepChange.ts";
import type { ReplicaNode } from "./ReplicaNode.ts";
import type { TreeEditor, TreePlace } from "./TreeEditor.ts";

/** Brings a deleted node back with these properties. */
export class ReturnChange extends KeepChange {
  constructor(
    opId: string,
    node: ReplicaNode,
    private readonly properties: CutProperties,
    /** Nothing where it still has its place. */
    private readonly place: TreePlace | undefined,
    /**
     * It counts as deleted all the same, and is gone again once whoever deleted it has the last word. Until then it
     * says what it has said, so that what others change there can still be undone.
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
    const [parent, previous] = editor.findPlace(place, this);
    if (previous === node) return;
    for (let above: ReplicaNode | undefined = parent; above; above = above.parent) if (above === node) return;
    editor.unlink(node);
    editor.put([node], place, this, [parent, previous]);
  }
}
