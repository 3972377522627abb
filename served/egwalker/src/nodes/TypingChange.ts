import type { ReplicaNode } from "./ReplicaNode.ts";
import { textStartOf } from "./TextRoot.ts";
import type { TextStart } from "./TextStart.ts";
import { TreeChange } from "./TreeChange.ts";
import type { TreeEditor } from "./TreeEditor.ts";

/**
 * Records that text was typed into a table, or into another node that separates others. The nodes around it stay
 * separate even if that node is deleted or undone. The text stays if other users have created the same text node
 * concurrently.
 */
export class TypingChange extends TreeChange {
  constructor(
    opId: string,
    override readonly parted: readonly ReplicaNode[],
    override readonly writtenInto: readonly ReplicaNode[],
    /** The pieces of the text, if some users don't know it yet. */
    private readonly newText: readonly TextStart[],
  ) {
    super(opId);
  }

  override get nodes(): ReplicaNode[] {
    return [];
  }

  override perform(editor: TreeEditor): void {
    for (const { home } of this.newText) editor.journal.write(home!, "isWritten", true);
    for (const { owner, item } of this.newText) editor.keepTypedText(owner ?? textStartOf(item).owner!);
  }
}
