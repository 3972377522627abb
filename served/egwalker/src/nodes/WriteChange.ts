import type { ReplicaNode } from "./ReplicaNode.ts";
import { startOf } from "./TextRoot.ts";
import type { TextStart } from "./TextStart.ts";
import { TreeChange } from "./TreeChange.ts";
import type { TreeEditor } from "./TreeEditor.ts";

/**
 * Letters were written into a table, or into a node that somebody has put between others. What stands around it stays
 * parted, also when that is deleted or taken back. And they stay in the document if others have made the same text at
 * once.
 */
export class WriteChange extends TreeChange {
  constructor(
    opId: string,
    override readonly parted: readonly ReplicaNode[],
    override readonly writtenInto: readonly ReplicaNode[],
    /** Where the text is, if not everybody knows it yet. */
    private readonly newText: readonly TextStart[],
  ) {
    super(opId);
  }

  override get nodes(): ReplicaNode[] {
    return [];
  }

  override perform(editor: TreeEditor): void {
    for (const { home } of this.newText) editor.journal.write(home!, "isWritten", true);
    for (const { owner, item } of this.newText) editor.keepWritten(owner ?? startOf(item).owner!);
  }
}
