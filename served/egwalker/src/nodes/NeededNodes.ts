import type { DeltaControl, Reason } from "../controls/DeltaControl.ts";
import { originOf } from "./nodesAround.ts";
import type { RemovalChange } from "./RemovalChange.ts";
import type { ReplicaNode } from "./ReplicaNode.ts";
import { Effect, type TreeChange } from "./TreeChange.ts";

/**
 * Lets a change that was only made for some nodes have its effect as long as one of them is left: not once their author has undone them, or somebody
 * rejects them who doesn't know of it.
 */
export class NeededNodes implements Reason {
  readonly carriedOutBy = new Set<DeltaControl>();
  /** What rejects the nodes, and whether its author knew the change. */
  readonly #rejections = new Map<RemovalChange, boolean>();
  #exists = true;

  constructor(
    private readonly nodes: readonly ReplicaNode[],
    private readonly change: TreeChange,
  ) {
    for (const origin of new Set(nodes.map(originOf))) origin.neededBy = [...origin.neededBy, this];
  }

  get exists(): boolean {
    return this.#exists;
  }

  update(): void {
    // By now nobody can say any more who knew what.
    if (this.change.isPermanent) return;
    this.#exists = this.nodes.some((node) => this.#isLeft(node));
    for (const control of this.carriedOutBy) control.update();
  }

  #isLeft(node: ReplicaNode): boolean {
    const known = this.#rejections;
    for (const removal of node.rejectedBy) if (!known.has(removal)) known.set(removal, removal.knows(this.change));
    const isRejected = node.rejectedBy.some((removal) => !known.get(removal) && removal.wanted === Effect.Done);
    return !isRejected && originOf(node).insertedBy?.isTakenBack !== true;
  }
}

/** To be called when somebody has put nodes there, accepted or rejected them, or when that was taken out of effect. */
export function updateNeeded(nodes: readonly ReplicaNode[]): void {
  for (const needed of new Set(nodes.flatMap((node) => originOf(node).neededBy))) needed.update();
}
