import type { CounterKey } from "../controls/ControlledValue.ts";
import { eventOf } from "../events/eventIds.ts";
import type { DeleteChange } from "./DeleteChange.ts";
import type { ReplicaNode } from "./ReplicaNode.ts";
import { TreeChange } from "./TreeChange.ts";

/** Says that a node was cut out, and is back only to go elsewhere. So it parts nothing that others have joined meanwhile, and stays itself. */
export class PasteChange extends TreeChange {
  /** What had cut the node out. */
  readonly #cut: DeleteChange | undefined;

  constructor(
    opId: string,
    private readonly node: ReplicaNode,
  ) {
    super(opId);
    // The author knows of it, and has just undone it.
    const cuts = node.deletions?.filter((cut) => cut.meanable && !cut.exists) ?? [];
    this.#cut = cuts.sort((a, b) => a.compareTo(b)).at(-1);
    (node.pastes ??= []).push(this);
  }

  override addDelta(key: CounterKey, delta: number): void {
    super.addDelta(key, delta);
    for (const join of this.node.joinsAround ?? []) join.log?.repeat(join);
  }

  override get nodes(): ReplicaNode[] {
    return [];
  }

  override perform(): void {}

  /** Whether others have joined what is around the node while it was cut out. */
  isAround(join: TreeChange): boolean {
    return this.exists && this.#cut !== undefined && this.#cut.compareTo(join) < 0 && join.compareTo(this) < 0;
  }

  /** Whether a node that others have joined with this one stays where it is, as it wasn't cut out. */
  leaves(other: ReplicaNode, join: TreeChange): boolean {
    const cut = this.#cut;
    if (!cut || cut.follows(join) || cut.nodes.includes(other)) return false;
    return !other.deletions?.some(({ opId }) => eventOf(opId) === eventOf(cut.opId));
  }
}
