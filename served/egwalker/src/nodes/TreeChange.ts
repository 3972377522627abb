import type { CounterKey } from "../controls/ControlledValue.ts";
import type { DeltaControl } from "../controls/DeltaControl.ts";
import { ExistenceCounter } from "../controls/ExistenceCounter.ts";
import { compareOpIds } from "../events/eventIds.ts";
import type { ChangeLog } from "./ChangeLog.ts";
import { LaterEventCounter } from "./LaterEventCounter.ts";
import type { ReplicaNode } from "./ReplicaNode.ts";
import type { TextRange } from "./TextStart.ts";
import type { TreeEditor } from "./TreeEditor.ts";

export enum Effect {
  None,
  Done,
  /** The change was undone, but the authors of later events had already received it. */
  Undone,
}

/** A change to the tree of a replica. It is in effect while its event is. */
export abstract class TreeChange extends ExistenceCounter {
  log: ChangeLog | undefined;
  /** The order of arrival on this replica. */
  arrival = 0;
  /** Earlier changes that the author of this one hadn't received, and whether each was in effect nevertheless. */
  unknown: ReadonlyMap<TreeChange, boolean> | undefined;
  /** For each node that the change names: the nodes that had been joined with it for the author. */
  joined: ReadonlyMap<ReplicaNode, readonly ReplicaNode[]> | undefined;
  /** The ranges of the texts that the change names, as its author saw them. */
  texts: ReadonlyMap<ReplicaNode, readonly TextRange[]> | undefined;
  /**
   * Nodes that were split off from the text before the position of this change. They stay separate, because the new
   * content is between them.
   */
  parted: readonly ReplicaNode[] = [];
  /**
   * Tables and similar nodes into which the change writes text. If another user concurrently deletes one, the nodes
   * around it aren't joined.
   */
  writtenInto: readonly ReplicaNode[] = [];
  /** The effect that the change currently has on the tree, and the writes that revert it. */
  effect = Effect.None;
  writes: readonly unknown[] | undefined;
  /** Whether all replicas have the change. */
  isPermanent = false;
  #later: LaterEventCounter | undefined;

  constructor(readonly opId: string) {
    super();
  }

  override get exists(): boolean {
    return super.exists || this.#later?.exists === true;
  }

  /** Whether its own event is undone. Later events may keep it in effect. */
  get isUndone(): boolean {
    return !super.exists;
  }

  /** Keeps the change in effect for a later event, even if its own event is undone. */
  keepInEffect(): DeltaControl {
    this.#later ??= new LaterEventCounter(this);
    return this.#later.increment();
  }

  /** The effect that the change should have in the current version of the replica. */
  get wanted(): Effect {
    if (this.exists) return Effect.Done;
    return this.meanable || this.isPermanent ? Effect.Undone : Effect.None;
  }

  /** Whether the change is visible in the document, so that the authors of later changes have seen it. */
  get isSeen(): boolean {
    return this.wanted !== Effect.None;
  }

  compareTo(other: TreeChange): number {
    return compareOpIds(this.opId, other.opId) || this.arrival - other.arrival;
  }

  /** Whether the author of this change saw the other one. */
  knows(other: TreeChange): boolean {
    return other.arrival < this.arrival && !this.unknown?.has(other);
  }

  /** Whether the other change was in effect for the author of this one, visible or not. */
  follows(other: TreeChange): boolean {
    return other.arrival < this.arrival && this.unknown?.get(other) !== false;
  }

  /** The nodes that the change may have deleted, or that are removed if it is undone. */
  abstract get nodes(): readonly ReplicaNode[];

  abstract perform(editor: TreeEditor): void;

  /** Applies the remaining effect of an undone change: later events may refer to nodes that it has created. */
  performUndone(_editor: TreeEditor): void {}

  override addDelta(key: CounterKey, delta: number): void {
    super.addDelta(key, delta);
    this.log?.invalidate(this);
  }

  override clearControl(control: DeltaControl, isChange: boolean): void {
    if (!isChange) this.isPermanent = true;
    super.clearControl(control, isChange);
    if (!this.stable) return;
    if (this.isPermanent) this.log?.settle();
    else this.log?.withdraw(this);
  }
}
