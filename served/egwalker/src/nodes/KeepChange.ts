import type { ReplicaNode } from "./ReplicaNode.ts";
import { TreeChange } from "./TreeChange.ts";
import type { TreeEditor } from "./TreeEditor.ts";

/**
 * Keeps a deleted node that is still shown because other users have written into it. A user who continues working in it
 * expects it to stay, even if their text is deleted later. The same holds for the authors of all later events, so the
 * node only disappears once all of these are undone. Doesn't revert deletions that its author didn't know.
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
    // The author saw the node between nodes that others have joined, although the text that separated them may be
    // undone.
    if (!unknown.length) editor.partAround(node, this);
    if (unknown.length < node.deletedBy.length) {
      journal.write(node, "deletedBy", unknown);
      journal.write(node, "isLeftOver", true);
    }
    if (this.#wasUndone) journal.write(node, "isUndone", false);
    if (node.isLent) journal.write(node, "isLent", false);
  }
}
