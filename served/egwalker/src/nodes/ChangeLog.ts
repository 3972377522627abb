import { countLeading, runToEnd, type Task } from "@zorvy/utils";
import type { Journal } from "./Journal.ts";
import type { ReplicaNode } from "./ReplicaNode.ts";
import { RestoreChange } from "./RestoreChange.ts";
import { restoreSplit } from "./SplitChange.ts";
import { Effect, type TreeChange } from "./TreeChange.ts";
import type { TreeEditor } from "./TreeEditor.ts";

/** Number of changes that are applied or reverted between two pauses. */
const CHANGES_PER_STEP = 100;

/**
 * The changes to a tree that aren't permanent yet, ordered by their ids, so that the order is the same on all replicas.
 * If a change arrives late, is undone or redone, the later ones are reverted and applied again.
 */
export class ChangeLog {
  readonly #changes: TreeChange[] = [];
  #arrivals = 0;
  /** The number of changes that are applied to the tree. */
  #done = 0;
  /** The index from which on changes may have to be applied again. */
  #outdatedFrom = 0;
  #unknown: ReadonlyMap<TreeChange, boolean> | undefined;
  /** Nodes of permanent changes, some of which may be permanently deleted. */
  #settled: ReplicaNode[] = [];

  constructor(
    private readonly journal: Journal,
    private readonly editor: TreeEditor,
    private readonly onGone: (node: ReplicaNode) => void,
  ) {}

  add(change: TreeChange): void {
    change.log = this;
    change.arrival = ++this.#arrivals;
    change.unknown = this.unseen;
    const index = this.#indexOf(change);
    this.#putBack(index);
    this.#changes.splice(index, 0, change);
    // Finding deleted nodes requires applying all later changes again, so this waits until there are enough nodes. It
    // reverts changes, so `change.unknown` must already be set.
    if (this.#settled.length >= this.#changes.length) this.#forgetNodes();
  }

  /** The number of changes that have arrived. */
  get arrivals(): number {
    return this.#arrivals;
  }

  /**
   * The changes that aren't visible in the current version of the replica, and whether each is in effect nevertheless.
   */
  get unseen(): ReadonlyMap<TreeChange, boolean> {
    this.#unknown ??= new Map(this.#changes.filter(({ isSeen }) => !isSeen).map((change) => [change, change.exists]));
    return this.#unknown;
  }

  /** Whether other users have written text into a node, concurrently with a later change. */
  isWrittenInto(node: ReplicaNode, change: TreeChange): boolean {
    for (const other of this.#changes) {
      if (other === change) return false;
      if (other.effect === Effect.Done && other.writtenInto.includes(node) && !change.knows(other)) return true;
    }
    return false;
  }

  invalidate(change: TreeChange): void {
    this.#noteSeen(change);
    this.#outdatedFrom = Math.min(this.#outdatedFrom, this.#indexOf(change));
  }

  /** Must be called if an applied change would now have another effect. */
  repeat(change: TreeChange): void {
    this.#putBack(this.#indexOf(change));
  }

  /** Updates the tree to the current version of the replica. */
  update(): void {
    if (this.#outdatedFrom < this.#changes.length) runToEnd(this.updateDeferred());
  }

  *updateDeferred(): Task<void> {
    const changes = this.#changes;
    for (let count = 1; this.#outdatedFrom < changes.length; count++) {
      const next = changes[this.#outdatedFrom]!;
      if (this.#outdatedFrom < this.#done && next.effect === next.wanted) this.#outdatedFrom++;
      else if (this.#outdatedFrom < this.#done) this.#putBackLast();
      else this.#perform(next);
      if (count % CHANGES_PER_STEP === 0) yield;
    }
  }

  /** Drops the first changes once they can't be undone any more. */
  settle(): void {
    let count = 0;
    while (this.#changes[count]?.stable) count++;
    if (!count) return;
    this.update();
    for (const change of this.#changes.splice(0, count)) {
      change.log = change.writes = change.unknown = change.texts = undefined;
      this.#settled.push(...change.nodes);
    }
    this.#done -= count;
    this.#outdatedFrom -= count;
    this.#unknown = undefined;
  }

  /** Forgets a change that was permanently undone, and the nodes that it has created. */
  withdraw(change: TreeChange): void {
    const index = this.#indexOf(change);
    this.#putBack(index);
    this.#changes.splice(index, 1);
    change.log = undefined;
    for (const node of change.nodes) if (change === (node.cutBy ?? node.insertedBy)) this.onGone(node);
  }

  #forgetNodes(): void {
    this.#putBack(0);
    const returned = new Set(this.#changes.flatMap((change) => (change instanceof RestoreChange ? change.nodes : [])));
    for (const node of this.#settled) {
      // Restoring characters also restores the node.
      if (node.isKept || !node.parent || this.editor.hasRestorableContent(node) || node.parent.lastChild === node)
        continue;
      if (returned.has(node)) continue;
      this.editor.unlink(node);
      this.onGone(node);
    }
    this.journal.take();
    this.#settled = [];
  }

  #perform(change: TreeChange): void {
    change.effect = change.wanted;
    if (change.effect === Effect.Done) {
      for (const text of change.parted) restoreSplit(text, this.editor);
      for (const structure of change.writtenInto) this.editor.separateAcross(structure, change);
      change.perform(this.editor);
    } else if (change.effect === Effect.Undone) change.performUndone(this.editor);
    change.writes = this.journal.take();
    this.#noteParted(change);
    this.#outdatedFrom = ++this.#done;
    this.#noteSeen(change);
  }

  /** Changes that arrive in the same version share the set `#unknown`, so it is only replaced if necessary. */
  #noteSeen(change: TreeChange): void {
    if (this.#unknown?.get(change) !== (change.isSeen ? undefined : change.exists)) this.#unknown = undefined;
  }

  /** Both applying and reverting a change can separate joined nodes. */
  #noteParted({ writes }: TreeChange): void {
    if (writes?.includes("mergedInto")) this.#unknown = undefined;
  }

  #putBack(from: number): void {
    while (this.#done > from) this.#putBackLast();
  }

  #putBackLast(): void {
    const change = this.#changes[--this.#done]!;
    this.journal.putBack(change.writes ?? []);
    this.#noteParted(change);
    change.writes = undefined;
    change.effect = Effect.None;
    this.#outdatedFrom = Math.min(this.#outdatedFrom, this.#done);
  }

  #indexOf(change: TreeChange): number {
    const changes = this.#changes;
    const last = changes.at(-1);
    if (!last || last.compareTo(change) < 0) return changes.length;
    return countLeading(changes, (other) => other.compareTo(change) < 0);
  }
}
