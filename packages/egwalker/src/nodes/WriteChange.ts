import type { ReplicaNode } from "./ReplicaNode.ts";
import { TreeChange } from "./TreeChange.ts";

/** Letters were written into a node that somebody has put between others, which stay parted, also when that node is taken back, or into a table. */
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
