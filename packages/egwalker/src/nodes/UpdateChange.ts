import { type PropertyUpdate, recordsOn } from "./properties.ts";
import { type ReplicaNode, staying } from "./ReplicaNode.ts";
import { TreeChange } from "./TreeChange.ts";
import type { TreeEditor } from "./TreeEditor.ts";

/**
 * Changes the properties of a node, or of one of its sentinels. It does nothing where the record that its author changed is gone,
 * or has become one of another kind: what is left of the change would mean nothing there.
 */
export class UpdateChange extends TreeChange {
  constructor(
    opId: string,
    private readonly node: ReplicaNode,
    private readonly part: "own" | "head" | "tail",
    private readonly update: PropertyUpdate,
    /** Those on the path that its author saw. */
    private readonly records: readonly unknown[],
  ) {
    super(opId);
  }

  override get nodes(): ReplicaNode[] {
    return [];
  }

  override perform(editor: TreeEditor): void {
    const { part, update, records } = this;
    const node = staying(this.node);
    for (const piece of editor.piecesOf(node, this)) {
      const current = recordsOn(editor.propertiesOf(piece, part), update.path);
      if (records.every((kind, index) => index in current && current[index] === kind)) {
        if (piece === node) editor.updateProperties(piece, part, update);
        else editor.updatePiece(piece, part, update);
      }
    }
  }
}
