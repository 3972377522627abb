import { RemovalChange } from "./RemovalChange.ts";
import { holderOf, type ReplicaNode } from "./ReplicaNode.ts";
import type { TreeEditor } from "./TreeEditor.ts";

/** Gives a node the content of the next one. It holds for as long as nothing that others did stands between the two. */
export class JoinChange extends RemovalChange {
  constructor(
    opId: string,
    private readonly node: ReplicaNode,
    private readonly next: ReplicaNode,
    rejected: readonly ReplicaNode[],
  ) {
    super(opId, rejected);
  }

  override get nodes(): ReplicaNode[] {
    return [this.next];
  }

  override perform(editor: TreeEditor): void {
    const { next } = this;
    const node = editor
      .chainOf(holderOf(this.node), this)
      .filter((piece) => piece.isKept)
      .at(-1);
    if (!next.isKept || !node || keptAfter(node) !== next) return;
    // What others write into a deleted text between the two has to stay there.
    for (let { next: text } = node; next.isText && text !== next; text = text!.next) {
      if (text!.isPlaced && text!.texts) this.#join(text!, node, editor);
    }
    this.#join(next, node, editor);
  }

  #join(next: ReplicaNode, node: ReplicaNode, editor: TreeEditor): void {
    if (next.isText) editor.joinTexts(node, next);
    else editor.moveRest(next.first, node);
    editor.journal.write(next, "mergedInto", node);
    editor.journal.write(next, "joinedBy", this);
  }
}

function keptAfter({ next }: ReplicaNode): ReplicaNode | undefined {
  let node = next;
  while (node && !node.isKept) node = node.next;
  return node;
}
