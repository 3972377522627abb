import { compareOpIds } from "../events/eventIds.ts";
import { JoinChange } from "./JoinChange.ts";
import type { ReplicaNode } from "./ReplicaNode.ts";
import { startOf } from "./TextRoot.ts";
import type { TextStart } from "./TextStart.ts";
import { TreeChange } from "./TreeChange.ts";
import type { TreeEditor } from "./TreeEditor.ts";

/**
 * Letters were written into a table, or into a node that somebody has put between others. What stands around it stays parted, also when that
 * is deleted or taken back. And they stay in the document if others have made the same text at once.
 */
export class WriteChange extends TreeChange {
  constructor(
    opId: string,
    override readonly parted: readonly ReplicaNode[],
    override readonly writtenInto: readonly ReplicaNode[],
    /** Where the text is, if not everybody knows it yet. */
    private readonly newText: readonly TextStart[],
    /** What undo has taken back, if that has brought the letters back. */
    private readonly undone?: string,
  ) {
    super(opId);
  }

  /**
   * Letters that are back were there before others joined what stands around the table, also where their author has seen that, unless it was joined
   * before they were taken away. Whoever has joined it once more since may have deleted them with it.
   */
  override knows(other: TreeChange): boolean {
    const isKnown = super.knows(other);
    if (this.undone === undefined || !(other instanceof JoinChange)) return isKnown;
    return isKnown ? compareOpIds(other.opId, this.undone) < 0 : other.isRepeatedAfter(this);
  }

  override get nodes(): ReplicaNode[] {
    return [];
  }

  override perform(editor: TreeEditor): void {
    for (const { home } of this.newText) editor.journal.write(home!, "isWritten", true);
    for (const { owner, item } of this.newText) editor.keepWritten(owner ?? startOf(item).owner!);
  }
}
