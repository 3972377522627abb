import type { ReplicaNode } from "./ReplicaNode.ts";
import { TreeChange } from "./TreeChange.ts";
import type { TreeEditor, TreePlace } from "./TreeEditor.ts";

/** Puts a new node into the tree, with all in it. */
export class InsertChange extends TreeChange {
  constructor(
    opId: string,
    private readonly node: ReplicaNode,
    private readonly place: TreePlace,
  ) {
    super(opId);
  }

  override get nodes(): ReplicaNode[] {
    return [this.node];
  }

  override perform(editor: TreeEditor): void {
    this.#put(editor, editor.isNameTaken(this.node));
  }

  /** Others may have put something behind the node. */
  override performUndone(editor: TreeEditor): void {
    this.#put(editor, true);
  }

  #put(editor: TreeEditor, isUndone: boolean): void {
    editor.journal.write(this.node, "isUndone", isUndone);
    editor.link(this.node, ...editor.findPlace(this.place, this));
  }
}
