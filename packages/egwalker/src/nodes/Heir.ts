import type { DeltaControl, Reason } from "../controls/DeltaControl.ts";
import { originOf } from "./nodesAround.ts";
import type { RemovalChange } from "./RemovalChange.ts";
import type { ReplicaNode } from "./ReplicaNode.ts";
import { Effect, type TreeChange } from "./TreeChange.ts";

/** Lets words be struck out for the sake of a text until its author has undone that, or somebody rejects it who doesn't know of them. */
export class Heir implements Reason {
  readonly carriedOutBy = new Set<DeltaControl>();
  /** What rejects the text, and whether its author knew the strike. */
  readonly #rejections = new Map<RemovalChange, boolean>();
  #exists = true;

  constructor(
    private readonly text: ReplicaNode,
    private readonly strike: TreeChange,
  ) {
    const origin = originOf(text);
    origin.heirs = [...origin.heirs, this];
  }

  get exists(): boolean {
    return this.#exists;
  }

  update(): void {
    // By now nobody can say any more who knew what.
    if (this.strike.isPermanent) return;
    for (const change of this.text.rejectedBy)
      if (!this.#rejections.has(change)) this.#rejections.set(change, change.knows(this.strike));
    const isRejected = [...this.#rejections].some(([change, isAware]) => !isAware && change.wanted === Effect.Done);
    this.#exists = !isRejected && originOf(this.text).insertedBy?.isTakenBack !== true;
    for (const control of this.carriedOutBy) control.update();
  }
}

/** To be called when somebody has put nodes there, accepted or rejected them, or when that was taken out of effect. */
export function updateHeirs(nodes: readonly ReplicaNode[]): void {
  for (const heir of new Set(nodes.flatMap((node) => originOf(node).heirs))) heir.update();
}
