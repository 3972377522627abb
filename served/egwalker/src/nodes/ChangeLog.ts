import { countLeading, runToEnd, type Task } from "@zorvy/utils";
import { restoreCut } from "./CutChange.ts";
import type { Journal } from "./Journal.ts";
import type { ReplicaNode } from "./ReplicaNode.ts";
import { ReturnChange } from "./ReturnChange.ts";
import { Effect, type TreeChange } from "./TreeChange.ts";
import type { TreeEditor } from "./TreeEditor.ts";

/** How many changes are carried out or put back between two pauses. */
const CHANGES_PER_STEP = 100;

/**
 * The changes to a tree that aren't permanent yet. They are carried out in the order of their ids, which is the same on
 * all replicas: one that is late, taken out or undone puts the tree back to its place, and those behind it are done
 * again.
 */
export class ChangeLog {
  readonly #changes: TreeChange[] = [];
  #arrivals = 0;
  /** How many of them the tree shows. */
  #done = 0;
  /** From here on, they may not have had the effect that they should. */
  #outdatedFrom = 0;
  #unknown: ReadonlyMap<TreeChange, boolean> | undefined;
  /** Nodes of permanent changes, some of which may be gone for good. */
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
    // To look for nodes that are gone, all later changes are done again, so it waits until it is worth it. By now it is
    // noted which of them the author has seen.
    if (this.#settled.length >= this.#changes.length) this.#forgetNodes();
  }

  /** How many changes have arrived. */
  get arrivals(): number {
    return this.#arrivals;
  }

  /** Those that the version in which the replica is doesn't show, and whether they are in effect there all the same. */
  get unseen(): ReadonlyMap<TreeChange, boolean> {
    this.#unknown ??= new Map(this.#changes.filter(({ isSeen }) => !isSeen).map((change) => [change, change.exists]));
    return this.#unknown;
  }

  /** Whether others have put words into a node, unknown to the author of a change that comes later. */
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

  /** To be called when a change that was carried out would do something else now. */
  repeat(change: TreeChange): void {
    this.#putBack(this.#indexOf(change));
  }

  /** Brings the tree into the version that the replica is in. */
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

  /** Lets go of the first changes as soon as nothing can take them back. */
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

  /** Forgets a change that was taken back for good, with the nodes that it has made. */
  withdraw(change: TreeChange): void {
    const index = this.#indexOf(change);
    this.#putBack(index);
    this.#changes.splice(index, 1);
    change.log = undefined;
    for (const node of change.nodes) if (change === (node.cutBy ?? node.insertedBy)) this.onGone(node);
  }

  #forgetNodes(): void {
    this.#putBack(0);
    const returned = new Set(this.#changes.flatMap((change) => (change instanceof ReturnChange ? change.nodes : [])));
    for (const node of this.#settled) {
      // Letters that somebody can bring back bring the node back, too.
      if (node.isKept || !node.parent || this.editor.mayReturn(node) || node.parent.lastChild === node) continue;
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
      for (const text of change.parted) restoreCut(text, this.editor);
      for (const structure of change.writtenInto) this.editor.partAround(structure, change);
      change.perform(this.editor);
    } else if (change.effect === Effect.Undone) change.performUndone(this.editor);
    change.writes = this.journal.take();
    this.#noteParted(change);
    this.#outdatedFrom = ++this.#done;
    this.#noteSeen(change);
  }

  /** Changes that arrive in the same version share the set. */
  #noteSeen(change: TreeChange): void {
    if (this.#unknown?.get(change) !== (change.isSeen ? undefined : change.exists)) this.#unknown = undefined;
  }

  /** A change can part what others have joined, and so can taking it back. */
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
