import type { CounterKey } from "../controls/ControlledValue.ts";
import { updateNeeded } from "./NeededNodes.ts";
import type { RemovalChange } from "./RemovalChange.ts";
import type { ReplicaNode } from "./ReplicaNode.ts";
import { Effect, TreeChange } from "./TreeChange.ts";

/** Lets nodes stay where they are, though others reject them meanwhile. */
export class AcceptChange extends TreeChange {
  /** What its author has seen rejected. A paragraph that was joined with the next one has the end of that since, and this accepts it. */
  readonly #seen: ReadonlySet<RemovalChange>;

  constructor(
    opId: string,
    private readonly accepted: readonly ReplicaNode[],
    /** What has made them. */
    private readonly made: readonly TreeChange[],
  ) {
    super(opId);
    const rejections = accepted.flatMap(({ rejectedBy }) => rejectedBy);
    this.#seen = new Set(rejections.filter(({ effect }) => effect === Effect.Done));
    for (const part of [...accepted, ...made]) part.acceptedBy = [...part.acceptedBy, this];
  }

  override get nodes(): ReplicaNode[] {
    return [];
  }

  /** Whether it holds against a removal, as neither author knew what the other one did. */
  overrules(removal: RemovalChange): boolean {
    return this.exists && !removal.knows(this) && !this.#seen.has(removal);
  }

  override perform(): void {}

  override addDelta(key: CounterKey, delta: number): void {
    super.addDelta(key, delta);
    const rejections = this.accepted.flatMap(({ rejectedBy }) => rejectedBy);
    for (const change of [...rejections, ...this.made]) change.log?.invalidate(change);
    updateNeeded(this.accepted);
  }
}
