import type { ReplicaNode } from "./ReplicaNode.ts";
import { Effect, TreeChange } from "./TreeChange.ts";
import type { UpdateChange } from "./UpdateChange.ts";

/** How somebody settles what is proposed. */
export type Verdict = "accept" | "reject";

/**
 * Takes something out of the document. Where that only rejects nodes, it has no effect if somebody else accepts one meanwhile. Where it carries
 * out what others propose, it has none once they have undone that.
 */
export abstract class RemovalChange extends TreeChange {
  constructor(
    opId: string,
    private readonly rejected: readonly ReplicaNode[],
    private readonly proposals: readonly UpdateChange[],
  ) {
    super(opId);
    for (const proposal of proposals) proposal.carriedOutBy.add(this);
    for (const node of rejected) node.rejectedBy = [...node.rejectedBy, this];
  }

  override get wanted(): Effect {
    const isAccepted = this.rejected.some(({ acceptedBy }) => acceptedBy.some((change) => change.overrules(this)));
    const isUndone = this.proposals.length > 0 && !this.proposals.some(({ exists }) => exists);
    // Undone, it leaves no trace: who sees the document without it doesn't know it, should it be done again.
    return this.exists && !isAccepted && !isUndone ? Effect.Done : Effect.None;
  }
}
