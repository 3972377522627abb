import type { ReplicaNode } from "./ReplicaNode.ts";
import { TreeChange } from "./TreeChange.ts";
import type { TreeEditor } from "./TreeEditor.ts";

/**
 * Keeps a node that somebody has deleted, and that still shows with what others have written there. Whoever goes on
 * working in it wants it to stay, also when nothing of that is left. So do the authors of later events, who know it as
 * one that stays: it only goes once all of them are undone. It takes back no deletion that its author didn't know.
 */
export class KeepChange extends TreeChange {
  readonly #wasUndone: boolean;

  constructor(
    opId: string,
    protected readonly node: ReplicaNode,
  ) {
    super(opId);
    this.#wasUndone = node.isUndone;
  }

  override get nodes(): ReplicaNode[] {
    return [this.node];
  }

  override perform(editor: TreeEditor): void {
    const { node } = this;
    const { journal } = editor;
    const unknown = node.deletedBy.filter((change) => !this.knows(change));
    // Its author saw it between what others have joined, though the words that parted that may be undone.
    if (!unknown.length) editor.partAround(node, this);
    if (unknown.length < node.deletedBy.length) {
      journal.write(node, "deletedBy", unknown);
      journal.write(node, "isLeftOver", true);
    }
    if (this.#wasUndone) journal.write(node, "isUndone", false);
    if (node.isLent) journal.write(node, "isLent", false);
  }
}
