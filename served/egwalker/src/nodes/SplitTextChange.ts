import { CutChange } from "./CutChange.ts";
import type { ReplicaNode } from "./ReplicaNode.ts";
import type { TextCut } from "./TextCut.ts";
import { startOf } from "./TextRoot.ts";
import type { TreeEditor } from "./TreeEditor.ts";
import { halfBefore } from "./textPieces.ts";

/** Splits a text node between two characters. */
export class SplitTextChange extends CutChange {
  /** The position of the split. Set before the change is applied. */
  cut!: TextCut;

  override findHolder(): ReplicaNode {
    return startOf(this.cut.item).owner!;
  }

  protected override halfBefore(): ReplicaNode | undefined {
    return halfBefore(this.cut.item);
  }

  override takeContent(editor: TreeEditor, node = this.node): void {
    editor.takeText(this.cut, node, this);
  }
}
