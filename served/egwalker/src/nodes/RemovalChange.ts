import type { CounterKey } from "../controls/ControlledValue.ts";
import { updateNeeded } from "./NeededNodes.ts";
import type { ReplicaNode } from "./ReplicaNode.ts";
import { Effect, TreeChange } from "./TreeChange.ts";

/** How somebody settles what is proposed. */
export type Verdict = "accept" | "reject";

/** Takes something out of the document. Where that only rejects nodes, it has no effect if somebody else accepts one meanwhile. */
export abstract class RemovalChange extends TreeChange {
  constructor(
    opId: string,
    private readonly rejected: readonly ReplicaNode[],
    /** Whether it settles a proposal. */
    readonly isVerdict = false,
  ) {
    super(opId);
    for (const node of rejected) node.rejectedBy = [...node.rejectedBy, this];
  }

  override addDelta(key: CounterKey, delta: number): void {
    super.addDelta(key, delta);
    updateNeeded(this.rejected);
  }

  override get wanted(): Effect {
    const isAccepted = this.rejected.some(({ acceptedBy }) => acceptedBy.some((change) => change.overrules(this)));
    // Undone, it leaves no trace: who sees the document without it doesn't know it, should it be done again.
    return this.exists && !isAccepted ? Effect.Done : Effect.None;
  }
}
