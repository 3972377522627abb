import type { ReplicaNode } from "./ReplicaNode.ts";
import { Effect, TreeChange } from "./TreeChange.ts";
import type { TreeEditor, TreePlace } from "./TreeEditor.ts";

/** Puts a new node into the tree, with all in it. Its letters come and go beside this change, each by itself. */
export class InsertChange extends TreeChange {
  constructor(
    opId: string,
    private readonly node: ReplicaNode,
    private readonly place: TreePlace,
    /** The texts and leaves in it. */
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
    // Of those who have made the same text or leaf at once, the last one is its author, as with all else that they say
    // of a node.
    if (namesake) editor.journal.write(namesake, "isNameless", true);
    this.#giveWay(editor);
    this.#put(editor, false, namesake);
    if (namesake) editor.keepWritten(namesake);
  }

  /** Others may have put something behind the node, or into it. */
  override performUndone(editor: TreeEditor): void {
    this.#giveWay(editor);
    this.#put(editor, true);
  }

  /** Several users may have made the same node at once. Only one of them can show. */
  #giveWay(editor: TreeEditor): void {
    const isNameless = editor.isNameTaken(this.node);
    editor.journal.write(this.node, "isNameless", isNameless);
    if (isNameless) this.#joinNamesake(this.node, editor);
  }

  /**
   * What they have put into it since belongs into the one that is left. That stays for as long as one of them wants it.
   */
  #joinNamesake(node: ReplicaNode, editor: TreeEditor): void {
    const namesake = editor.namesakeOf(node);
    if (!namesake || namesake.isTree !== node.isTree) return;
    if (this.effect === Effect.Done && namesake.isUndone) editor.takeOver(namesake, node);
    if (!node.isTree) return;
    editor.journal.write(node, "mergedInto", namesake);
    for (let child = node.first; child; child = child.next) this.#joinNamesake(child, editor);
  }

  /** What others have put beside the same text or leaf stands beside this one, too. */
  #put(editor: TreeEditor, isUndone: boolean, namesake?: ReplicaNode): void {
    for (const node of [this.node, ...this.leaves]) editor.journal.write(node, "isUndone", isUndone);
    const at = namesake && !namesake.isUndone ? ([namesake.parent!, namesake] as const) : undefined;
    editor.put([this.node], this.place, this, at);
  }
}
