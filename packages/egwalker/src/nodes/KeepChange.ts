import type { Control } from "../controls/Control.ts";
import type { CounterKey } from "../controls/ControlledValue.ts";
import { ExistenceCounter } from "../controls/ExistenceCounter.ts";
import type { ReplicaNode } from "./ReplicaNode.ts";
import { TreeChange } from "./TreeChange.ts";
import type { TreeEditor } from "./TreeEditor.ts";

/**
 * Keeps a node that somebody has deleted, and that still shows with what others have written there. Whoever goes on working in it
 * wants it to stay, also when nothing of that is left. So do the authors of later events, who know it as one that stays: it only goes once
 * all of them are undone. It takes back no deletion that its author didn't know.
 */
export class KeepChange extends TreeChange {
  readonly #wasUndone: boolean;
  readonly #later = new LaterEvents(this);

  constructor(
    opId: string,
    protected readonly node: ReplicaNode,
  ) {
    super(opId);
    this.#wasUndone = node.isUndone;
  }

  override get exists(): boolean {
    return super.exists || this.#later.exists;
  }

  override get nodes(): ReplicaNode[] {
    return [this.node];
  }

  /** To be called for each later event that knows it. */
  keepOn(): Control {
    return this.#later.increment();
  }

  override perform({ journal }: TreeEditor): void {
    const { node } = this;
    const unknown = node.deletedBy.filter((change) => !this.knows(change));
    if (unknown.length < node.deletedBy.length) journal.write(node, "deletedBy", unknown);
    if (this.#wasUndone) journal.write(node, "isUndone", false);
    if (node.isLent) journal.write(node, "isLent", false);
  }
}

/** Counts those that know the node as one that stays. The change can become permanent before they do. */
class LaterEvents extends ExistenceCounter {
  constructor(private readonly keep: KeepChange) {
    super();
  }

  override addDelta(key: CounterKey, delta: number): void {
    const { exists } = this.keep;
    super.addDelta(key, delta);
    if (this.keep.exists !== exists) this.keep.log?.invalidate(this.keep);
  }
}
