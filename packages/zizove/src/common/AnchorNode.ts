import { idGenerator, reaction, reactivityOf } from "@zorvy/signals";
import { nodeField } from "./fields.ts";
import { ParagraphIdentity } from "./identities.ts";
import { modelNodeRegistry } from "./ModelNodeRegistry.ts";
import { ModelLeafNode, type ModelTreeNode } from "./ModelTreeNode.ts";
import type { Snapshot, SnapshotOptions } from "./SnapshotOptions.ts";
import { nodesBetween } from "./walk.ts";

/** The end marker of a range. */
export class AnchorEndNode extends ModelLeafNode {
  /** The start marker of this range. */
  start: AnchorNode | undefined;

  /** An end marker that is created again with its old id reconnects to its start marker. */
  constructor(id?: string) {
    super(id);
    const start = id === undefined ? undefined : modelNodeRegistry.get(idGenerator.startOfEnd(id));
    if (start instanceof AnchorNode && (start.end.destroyed || !start.end.hasParent)) start.endWith(this);
  }

  override get length(): number {
    return 0;
  }

  /** The ids of the two markers are derived from each other, so that either can be found from the other. */
  protected override newId(): string {
    return this.start?.endId ?? super.newId();
  }

  protected override writeMembers(record: Snapshot, options: SnapshotOptions): Snapshot {
    if (needsEndIds(options) && this.start) record._id = this._id;
    return super.writeMembers(record, options);
  }
}

/**
 * The start marker of a range; its `end` is elsewhere in the tree. In a reactive document, every node of a paragraph
 * between the two markers lists the range in its `anchorMeta`.
 *
 * Snapshots with ids always contain the ids of both markers, so that either can be restored without the other and
 * reconnects to it.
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

  /** Creates the end marker. */
  protected abstract getEndNode(): AnchorEndNode;

  get endId(): string {
    return idGenerator.end(this._id);
  }

  override get length(): number {
    return 0;
  }

  /** Connects this start marker to an existing end marker. */
  endWith(end: AnchorEndNode): this {
    end.start = this;
    if ((this.hasId || end.hasId) && end._id !== this.endId) end.refreshId(this.endId);
    this.end = end;
    // Documents that aren't reactive are only read from start to end, and never use `anchorMeta`.
    if (reactivityOf(this).reactive) this.whenRoot(() => end.whenRoot(() => this.#beginToCover(end)));
    return this;
  }

  #beginToCover(end: AnchorEndNode): void {
    if (this.destroyed || end !== this.end) return;
    this.ensureInit();
    end.onDestroy(() => this.#updateDependents(new Set()), [this]);
  }

  /** Whether both markers are in a tree. */
  get isAlive(): boolean {
    return isInTree(this) && isInTree(this.end);
  }

  /** Called for each node after the range begins to cover it, and before it stops covering it. */
  protected updateNode(_node: ModelTreeNode): void {}

  override init(): void {
    super.init();
    reaction(
      () => this.getDependents(),
      (dependents) => this.#updateDependents(dependents),
      { fireImmediately: true },
    );
  }

  /** Returns every node between the two markers that is a child of a paragraph. */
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
    if (!needsEndIds(options)) return super.writeMembers(record, options);
    // Reading the id of the end marker assigns ids to both markers. The end marker is written separately, at its own
    // position.
    record._id = idGenerator.startOfEnd(this.end._id);
    return super.writeMembers(record, { ...options, excludeKeys: new Set(options.excludeKeys).add("end") });
  }

  override destroy(): void {
    this.#updateDependents(new Set());
    super.destroy();
  }
}

/** Children of a removed node still have siblings, so `nextSiblingPath` alone isn't enough. */
function isInTree(node: ModelTreeNode): boolean {
  return node.nextSibling !== undefined && !node.destroyed;
}

/** If nodes are written with references to each other, the markers stay connected without ids. */
function needsEndIds({ withId, withRefs }: SnapshotOptions): boolean {
  return withId === true && !withRefs;
}
