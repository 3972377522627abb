import type { ReplicaNode } from "./ReplicaNode.ts";
import { Effect, TreeChange } from "./TreeChange.ts";
import type { TreeEditor, TreePosition } from "./TreeEditor.ts";

/** Inserts a new node with all its content. Its characters are inserted and undone separately. */
export class InsertChange extends TreeChange {
  constructor(
    opId: string,
    private readonly node: ReplicaNode,
    private readonly place: TreePosition,
    /** The texts and leaves in the node. */
    private readonly leaves: readonly ReplicaNode[],
  ) {
    super(opId);
    node.insertedBy = this;
  }

  override get nodes(): ReplicaNode[] {
    return [this.node];
  }

  override perform(editor: TreeEditor): void {
    const namesake = this.node.isTree ? undefined : editor.namesakeOf(this.node);
    // If several users have created the same text or leaf concurrently, the last copy gets the id, just as the last
    // value of a property wins.
    if (namesake) editor.journal.write(namesake, "isNameless", true);
    this.#giveWay(editor);
    this.#put(editor, false, namesake);
    if (namesake) editor.keepTypedText(namesake);
  }

  /** Keeps the undone node in the tree, because other users may have put content after it or into it. */
  override performUndone(editor: TreeEditor): void {
    this.#giveWay(editor);
    this.#put(editor, true);
  }

  /** Several users may have created the same node concurrently. Only one of these nodes can be shown. */
  #giveWay(editor: TreeEditor): void {
    const isNameless = editor.isNameTaken(this.node);
    editor.journal.write(this.node, "isNameless", isNameless);
    if (isNameless) this.#joinNamesake(this.node, editor);
  }

  /**
   * Moves concurrent insertions into the node that keeps the id. That node stays until all its creators have undone it.
   */
  #joinNamesake(node: ReplicaNode, editor: TreeEditor): void {
    const namesake = editor.namesakeOf(node);
    if (!namesake || namesake.isTree !== node.isTree) return;
    if (this.effect === Effect.Done && namesake.isUndone) editor.keepUndone(namesake, node);
    if (!node.isTree) return;
    editor.journal.write(node, "mergedInto", namesake);
    for (let child = node.first; child; child = child.next) this.#joinNamesake(child, editor);
  }

  /** Nodes that others have put next to the same text or leaf also stay next to this one. */
  #put(editor: TreeEditor, isUndone: boolean, namesake?: ReplicaNode): void {
    for (const node of [this.node, ...this.leaves]) editor.journal.write(node, "isUndone", isUndone);
    const at = namesake && !namesake.isUndone ? ([namesake.parent!, namesake] as const) : undefined;
    editor.put([this.node], this.place, this, at);
  }
}
