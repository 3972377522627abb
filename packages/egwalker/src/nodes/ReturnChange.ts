/*
 * Lets KeepChange take back the deletions first, then sets the properties and moves the node,
 * which needs the place looked up before it is unlinked.
 */
import type { CutProperties } from "./CutChange.ts";
import { KeepChange } from "./KeepChange.ts";
import type { ReplicaNode } from "./ReplicaNode.ts";
import type { TreeEditor, TreePlace } from "./TreeEditor.ts";

/** Brings a deleted node back, at this place and with these properties. */
export class ReturnChange extends KeepChange {
  constructor(
    opId: string,
    node: ReplicaNode,
    private readonly place: TreePlace,
    private readonly properties: CutProperties,
  ) {
    super(opId, node);
  }

  override perform(editor: TreeEditor): void {
    const { node, place, properties } = this;
    if (!node.isPlaced) return;
    super.perform(editor);
    editor.replaceProperties(node, properties);
    const [parent, previous] = editor.findPlace(place, this);
    // It can't be linked behind itself, and needs no move where it already stands.
    if (previous === node || (node.parent === parent && node.previous === previous)) return;
    // Below itself it would close a circle of parents, so it stays, though kept.
    for (let above: ReplicaNode | undefined = parent; above; above = above.parent) if (above === node) return;
    editor.unlink(node);
    editor.link(node, parent, previous);
  }

  override performUndone(): void {}
}
