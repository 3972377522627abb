import { idGenerator, reaction, reactivityOf } from "@zorvy/signals";
import { nodeField } from "./fields.ts";
import { ParagraphIdentity } from "./identities.ts";
import { modelNodeRegistry } from "./ModelNodeRegistry.ts";
import { ModelLeafNode, type ModelTreeNode } from "./ModelTreeNode.ts";
import type { Snapshot, SnapshotOptions } from "./SnapshotOptions.ts";
import { nodesBetween } from "./walk.ts";

/** The far end of an anchor. */
export class AnchorEndNode extends ModelLeafNode {
  /** The anchor that this node ends. */
  start: AnchorNode | undefined;

  /** An end that is made anew with its old id goes back to its anchor. */
  constructor(id?: string) {
    super(id);
    const start = id === undefined ? undefined : modelNodeRegistry.get(idGenerator.startOfEnd(id));
    if (start instanceof AnchorNode && (start.end.destroyed || !start.end.hasParent)) start.endWith(this);
  }

  override get length(): number {
    return 0;
  }

  /** The two ends are found by ids that belong together. */
  protected override newId(): string {
    return this.start?.endId ?? super.newId();
  }

  protected override writeMembers(record: Snapshot, options: SnapshotOptions): Snapshot {
    if (namesEnds(options) && this.start) record._id = this._id;
    return super.writeMembers(record, options);
  }
}

/**
 * A leaf that begins a range: its `end` stands elsewhere in the tree. In a reactive document, every node of a paragraph
 * between the two knows that it is covered (`anchorMeta`).
 *
 * Snapshots with ids always name both ends, so that either can be restored without the other and finds it again.
 */
export abstract class AnchorNode extends ModelLeafNode {
  @nodeField(undefined, { keepsNode: true }) accessor end!: AnchorEndNode;

  /** The nodes that the range covers. */
  dependents: ReadonlySet<ModelTreeNode> = new Set();

  constructor(id?: string) {
    super(id);
    const left = this.hasId ? modelNodeRegistry.get(this.endId) : undefined;
    const isFree = left instanceof AnchorEndNode && (!left.start || left.start.destroyed);
    this.endWith(isFree ? left : this.getEndNode());
  }

  /** Makes the end of this anchor. */
  protected abstract getEndNode(): AnchorEndNode;

  get endId(): string {
    return idGenerator.end(this._id);
  }

  override get length(): number {
    return 0;
  }

  /** Gives the anchor an end that was there before it. */
  endWith(end: AnchorEndNode): this {
    end.start = this;
    if ((this.hasId || end.hasId) && end._id !== this.endId) end.refreshId(this.endId);
    this.end = end;
    // Plain documents are only read through; there nobody asks a node for what covers it.
    if (reactivityOf(this).reactive) this.whenRoot(() => end.whenRoot(() => this.#beginToCover(end)));
    return this;
  }

  #beginToCover(end: AnchorEndNode): void {
    if (this.destroyed || end !== this.end) return;
    this.ensureInit();
    end.onDestroy(() => this.#updateDependents(new Set()), [this]);
  }

  /** Whether both ends stand in a tree. */
  get isAlive(): boolean {
    return standsInTree(this) && standsInTree(this.end);
  }

  /** Called for each node once the range covers it, and before it no longer does. */
  protected updateNode(_node: ModelTreeNode): void {}

  override init(): void {
    super.init();
    reaction(
      () => this.getDependents(),
      (dependents) => this.#updateDependents(dependents),
      { fireImmediately: true },
    );
  }

  /** Every node between the two ends that stands in a paragraph. */
  getDependents(): Set<ModelTreeNode> {
    const covered = new Set<ModelTreeNode>();
    if (!this.isAlive) return covered;
    for (const node of nodesBetween(this, this.end)) if (ParagraphIdentity.is(node.parent)) covered.add(node);
    return covered;
  }

  #updateDependents(dependents: ReadonlySet<ModelTreeNode>): void {
    const previous = this.dependents;
    this.dependents = dependents;
    for (const node of previous) {
      if (dependents.has(node)) continue;
      this.updateNode(node);
      node.anchorMeta.unleash(this);
    }
    for (const node of dependents) {
      if (previous.has(node)) continue;
      node.anchorMeta.register(this);
      this.updateNode(node);
    }
  }

  override refreshId(id?: string): this {
    super.refreshId(id);
    this.end.refreshId(this.endId);
    return this;
  }

  protected override writeMembers(record: Snapshot, options: SnapshotOptions): Snapshot {
    if (!namesEnds(options)) return super.writeMembers(record, options);
    // Asking the end for its id makes both take theirs. Its data has a record of its own, where it stands.
    record._id = idGenerator.startOfEnd(this.end._id);
    return super.writeMembers(record, { ...options, excludeKeys: new Set(options.excludeKeys).add("end") });
  }

  override destroy(): void {
    this.#updateDependents(new Set());
    super.destroy();
  }
}

/** The children of a node that is removed keep their neighbours. */
function standsInTree(node: ModelTreeNode): boolean {
  return node.nextSibling !== undefined && !node.destroyed;
}

/** Where nodes are written as references to each other, the two ends need no ids to stay together. */
function namesEnds({ withId, withRefs }: SnapshotOptions): boolean {
  return withId === true && !withRefs;
}
