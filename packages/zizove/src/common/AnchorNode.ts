import { reaction, reactivityOf } from "@zorvy/signals";
import { nodeField } from "./fields.ts";
import { ParagraphIdentity } from "./identities.ts";
import { ModelLeafNode, type ModelTreeNode } from "./ModelTreeNode.ts";
import { nodesBetween } from "./walk.ts";

/** The far end of an anchor. */
export class AnchorEndNode extends ModelLeafNode {
  /** The anchor that this node ends. */
  start: AnchorNode | undefined;

  override get length(): number {
    return 0;
  }

  /** The two ends are found by ids that belong together. */
  protected override newId(): string {
    return this.start?.endId ?? super.newId();
  }

  link(start: AnchorNode): this {
    this.start = start;
    return this;
  }
}

/**
 * A leaf that begins a range: its `end` stands elsewhere in the tree. In a reactive document, every node of a paragraph
 * between the two knows that it is covered (`anchorMeta`).
 */
export abstract class AnchorNode extends ModelLeafNode {
  @nodeField(undefined, { keepsNode: true }) accessor end: AnchorEndNode;

  /** The nodes that the range covers. */
  dependents: ReadonlySet<ModelTreeNode> = new Set();

  constructor(id?: string) {
    super(id);
    this.end = this.getEndNode().link(this);
    // Plain documents are only read through; there nobody asks a node for what covers it.
    if (reactivityOf(this).reactive) this.whenRoot(() => this.end.whenRoot(() => this.ensureInit()));
  }

  /** Makes the end of this anchor. */
  protected abstract getEndNode(): AnchorEndNode;

  get endId(): string {
    return `${this._id}-end`;
  }

  override get length(): number {
    return 0;
  }

  /** Gives the anchor an end that was there before it. */
  endWith(end: AnchorEndNode): this {
    this.end = end.link(this);
    return this;
  }

  /** Whether both ends stand in a tree. */
  get isAlive(): boolean {
    return this.nextSibling !== undefined && this.end.nextSibling !== undefined;
  }

  /** Called for each node that the range newly covers. */
  protected updateNode(_node: ModelTreeNode): void {}

  override init(): void {
    super.init();
    reaction(
      () => this.getDependents(),
      (dependents) => this.#updateDependents(dependents),
      { fireImmediately: true },
    );
    this.end.onDestroy(() => this.#updateDependents(new Set()), [this]);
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
    for (const node of previous) if (!dependents.has(node)) node.anchorMeta.unleash(this);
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

  override destroy(): void {
    this.#updateDependents(new Set());
    super.destroy();
  }
}
