import type { ReplicaNode } from "./ReplicaNode.ts";
import { SplitChange } from "./SplitChange.ts";
import { textStartOf } from "./TextRoot.ts";
import type { TextSplit } from "./TextSplit.ts";
import type { TreeEditor } from "./TreeEditor.ts";
import { joinedHalfBefore } from "./textPieces.ts";

/** Splits a text node between two characters. */
export class SplitTextChange extends SplitChange {
  /** The position of the split. Set before the change is applied. */
  cut!: TextSplit;

  override findHolder(): ReplicaNode {
    return textStartOf(this.cut.item).owner!;
  }

  protected override halfBefore(): ReplicaNode | undefined {
    return joinedHalfBefore(this.cut.item);
  }

  override takeContent(editor: TreeEditor, node = this.node): void {
    editor.moveTextAfterSplit(this.cut, node, this);
  }
}
