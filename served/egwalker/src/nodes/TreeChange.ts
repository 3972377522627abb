import type { CounterKey } from "../controls/ControlledValue.ts";
import type { DeltaControl } from "../controls/DeltaControl.ts";
import { ExistenceCounter } from "../controls/ExistenceCounter.ts";
import { compareOpIds } from "../events/eventIds.ts";
import type { ChangeLog } from "./ChangeLog.ts";
import { LaterEvents } from "./LaterEvents.ts";
import type { ReplicaNode } from "./ReplicaNode.ts";
import type { TextRange } from "./TextStart.ts";
import type { TreeEditor } from "./TreeEditor.ts";

export enum Effect {
  None,
  Done,
  /** Events know of it, and it was undone. */
  Undone,
}

/** One change to the tree of a replica. It exists while its event is in effect. */
export abstract class TreeChange extends ExistenceCounter {
  log: ChangeLog | undefined;
  /** The place among all changes that have arrived here. */
  arrival = 0;
  /**
   * The changes that had arrived before, and that the author of this one didn't know. Some were in effect, but couldn't
   * be seen.
   */
  unknown: ReadonlyMap<TreeChange, boolean> | undefined;
  /** What had been joined with the nodes that it names, and was a part of them for its author. */
  joined: ReadonlyMap<ReplicaNode, readonly ReplicaNode[]> | undefined;
  /** Where the texts that it names were for its author. */
  texts: ReadonlyMap<ReplicaNode, readonly TextRange[]> | undefined;
  /**
   * The texts that were cut off from those in front of where it puts something. They stay cut, as that stands between.
   */
  parted: readonly ReplicaNode[] = [];
  /**
   * Tables and the like into which it puts words. Others who delete one, unaware of these, don't join what stands
   * around it.
   */
  writtenInto: readonly ReplicaNode[] = [];
  /** What it has done to the tree as that is now, and how to take it back. */
  effect = Effect.None;
  writes: readonly unknown[] | undefined;
  /** Whether all replicas know it. */
  isPermanent = false;
  #later: LaterEvents | undefined;

  constructor(readonly opId: string) {
    super();
  }

  override get exists(): boolean {
    return super.exists || this.#later?.exists === true;
  }

  /** Whether its own event is undone. Later ones may keep it in effect. */
  get isUndone(): boolean {
    return !super.exists;
  }

  /** Lets it stay in effect for a later event, also when its own is undone. */
  keepOn(): DeltaControl {
    this.#later ??= new LaterEvents(this);
    return this.#later.increment();
  }

  /** What it should have done in the version that the replica is in. */
  get wanted(): Effect {
    if (this.exists) return Effect.Done;
    return this.meanable || this.isPermanent ? Effect.Undone : Effect.None;
  }

  /** Whether the document shows it, so that the authors of later changes know it. */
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

  /** Whether the other one was in effect for the author of this change, be it seen or not. */
  follows(other: TreeChange): boolean {
    return other.arrival < this.arrival && this.unknown?.get(other) !== false;
  }

  /** The nodes that it may have taken out of the document, or that go when it is undone. */
  abstract get nodes(): readonly ReplicaNode[];

  abstract perform(editor: TreeEditor): void;

  /** Events that follow it may name what it has made, so some changes leave a trace when they are undone. */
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
