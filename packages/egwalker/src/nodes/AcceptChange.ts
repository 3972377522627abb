/*
 * Adds itself to the acceptedBy list of the given nodes when constructed, and on every counter
 * change invalidates the changes that reject them.
 */
import type { CounterKey } from "../controls/ControlledValue.ts";
import type { ReplicaNode } from "./ReplicaNode.ts";
import { TreeChange } from "./TreeChange.ts";

/** Lets nodes stay where they are, though others reject them meanwhile. */
export class AcceptChange extends TreeChange {
  constructor(
    opId: string,
    private readonly accepted: readonly ReplicaNode[],
  ) {
    super(opId);
    for (const node of accepted) node.acceptedBy = [...node.acceptedBy, this];
  }

  override get nodes(): ReplicaNode[] {
    return [];
  }

  override perform(): void {}

  override addDelta(key: CounterKey, delta: number): void {
    super.addDelta(key, delta);
    // The rejectedBy lists are read anew each time, so rejections added after construction are
    // included.
    for (const { rejectedBy } of this.accepted) for (const change of rejectedBy) change.log?.invalidate(change);
  }
}
