import type { ReplicaNode } from "./ReplicaNode.ts";
import { TreeChange } from "./TreeChange.ts";

/**
 * Letters were written into a table, or into a node that somebody has put between others. What stands around it stays parted, also when that
 * is deleted or taken back.
 */
export class WriteChange extends TreeChange {
  constructor(
    opId: string,
    override readonly parted: readonly ReplicaNode[],
    override readonly writtenInto: readonly ReplicaNode[],
  ) {
    super(opId);
  }

  override get nodes(): ReplicaNode[] {
    return [];
  }

  override perform(): void {}
}
