import type { ReplicaNode } from "./ReplicaNode.ts";
import { TreeChange } from "./TreeChange.ts";
import type { TreeEditor } from "./TreeEditor.ts";

/**
 * Keeps a deleted node that is still shown because of concurrent text in it. A user who continues working there expects
 * the node to stay, even if that text is deleted later, and so do the authors of all later events. The node only
 * disappears once all these events are undone. Doesn't revert deletions that the author didn't know.
 */
export class KeepNodeChange extends TreeChange {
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
    // The author saw the node between nodes that others have joined, although the text that separated them may be
    // undone.
    if (!unknown.length) editor.separateAcross(node, this);
    if (unknown.length < node.deletedBy.length) {
      journal.write(node, "deletedBy", unknown);
      journal.write(node, "isLeftOver", true);
    }
    if (this.#wasUndone) journal.write(node, "isUndone", false);
    if (node.isLent) journal.write(node, "isLent", false);
  }
}
