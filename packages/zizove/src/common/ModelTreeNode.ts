import { action, idGenerator } from "@zorvy/signals";
import { assert, assertIsDefined, VError } from "@zorvy/utils";
import type { RootRelationships } from "../model/relationships/RootRelationships.ts";
import type { ChangeRevisionNode } from "../model/revisions/ChangeRevisionNode.ts";
import type { DelRevisionNode, InsRevisionNode } from "../model/revisions/revisionNodes.ts";
import { AnchorMeta } from "./AnchorMeta.ts";
import { displayedTree } from "./displayedTree.ts";
import { nodeField, reference, updateInPlace } from "./fields.ts";
import { Identical } from "./Identical.ts";
import { indexSiblings } from "./indexSiblings.ts";
import { keptDigest } from "./keptDigest.ts";
import { ModelNode, type NodeClass, writeNested } from "./ModelNode.ts";
import { modelNodeRegistry } from "./ModelNodeRegistry.ts";
import type { ModelRoot } from "./ModelRoot.ts";
import { findNodeType, registerNodeType } from "./nodeTypes.ts";
import { optionsForMembers, type Snapshot, type SnapshotOptions } from "./SnapshotOptions.ts";
import { type PrintOptions, treePrinter } from "./TreePrinter.ts";

/**
 * A node of the document's tree. Its children hang between two sentinels, `head` and `tail`, in a linked list.
 *
 * `effective…` members show the tree as the reader sees it while tracked changes hide or join parts of it; the others
 * show what is stored.
 */
export class ModelTreeNode extends ModelNode {
  #id: string | undefined;
  #index: string | undefined;
  #childrenCount = 0;
  #anchorMeta: AnchorMeta | undefined;

  readonly head: HeadNode | undefined;
  readonly tail: TailNode | undefined;

  @reference accessor #parent: ModelTreeNode | undefined;
  @reference accessor nextSibling: ModelTreeNode | undefined;
  @reference accessor prevSibling: ModelTreeNode | undefined;

  /** The revisions by which this node was inserted, deleted or formatted anew. */
  @nodeField(() => findNodeType("InsRevisionNode"), { destroysReplaced: true }) accessor ins:
    | InsRevisionNode
    | undefined;
  @nodeField(() => findNodeType("DelRevisionNode"), { destroysReplaced: true }) accessor del:
    | DelRevisionNode
    | undefined;
  @nodeField(() => findNodeType("ChangeRevisionNode"), { destroysReplaced: true }) accessor change:
    | ChangeRevisionNode
    | undefined;

  /** The classes of the sentinels. */
  static get Head(): new () => HeadNode {
    return HeadNode;
  }
  static get Tail(): new () => TailNode {
    return TailNode;
  }
  static get isLeaf(): boolean {
    return false;
  }

  /** An id that doesn't have the form of a node id is not taken. */
  constructor(id?: string) {
    super();
    if (id !== undefined && idGenerator.ifMatched(id)) this.#takeId(id);
    const Class = this.constructor as typeof ModelTreeNode;
    if (Class.isLeaf) return;
    const head = new Class.Head();
    const tail = new Class.Tail();
    head.#parent = this;
    tail.#parent = this;
    head.nextSibling = tail;
    tail.prevSibling = head;
    this.head = head;
    this.tail = tail;
  }

  /** The node with the snapshot's id, brought up to date, or a new one. */
  static override from<T extends ModelNode>(this: NodeClass<T>, snapshot: Snapshot): T {
    if (this._typeName !== undefined && snapshot._id !== undefined && snapshot._id !== null) {
      const existing = (this as unknown as typeof ModelTreeNode).find(snapshot);
      if (existing) return existing.update(snapshot) as ModelNode as T;
    }
    return ModelNode.from.call(this as any, snapshot) as T;
  }

  static override create<T extends ModelNode>(this: NodeClass<T>, snapshot: Snapshot, ...args: unknown[]): T {
    return new (this as any)(...(args.length ? args : [snapshot._id]));
  }

  /** A new node that gets the snapshot's id even when another node has it, which then takes a fresh one. */
  static createFromPayload<T extends ModelNode>(this: NodeClass<T>, snapshot: Snapshot): T {
    if (snapshot._id !== undefined) modelNodeRegistry.get(snapshot._id)?.refreshId();
    return (this as unknown as typeof ModelNode).new(snapshot) as T;
  }

  static find<T extends ModelNode>(this: NodeClass<T>, snapshot: Snapshot): T | undefined {
    assertIsDefined(snapshot._typeName ?? this._typeName, "Cannot find TreeNode without _typeName defined");
    const node = modelNodeRegistry.get(snapshot._id);
    if (!node || Identical.is.call(this as any, node)) return node as T | undefined;
    throw new VError("Node with id {valueId} expect to be of type {thisTypeName}, but found {nodeTypeName}", {
      additional: { valueId: snapshot._id, thisTypeName: this._typeName, nodeTypeName: node._typeName },
    });
  }

  /** Whether the node is only an end of its parent's children. A paragraph's mark ends them too, but is more. */
  static isSynthetic(node: ModelTreeNode): boolean {
    return node._typeName === "H" || node._typeName === "T";
  }

  /** Whether the node stands among the children of a node of this class, its ends not counted. */
  static isChildOf(node: ModelTreeNode): boolean {
    const { parent } = node;
    return parent !== undefined && Identical.is.call(this, parent) && node !== parent.head && node !== parent.tail;
  }

  /** Whether the node is the first end of a node of this class, and whether it is the last one. */
  static isHeadOf(node: ModelTreeNode): boolean {
    return Identical.is.call(this, node.parent) && node === node.parent!.head;
  }
  static isTailOf(node: ModelTreeNode): boolean {
    return Identical.is.call(this, node.parent) && node === node.parent!.tail;
  }

  static assertIsChildren(node: ModelTreeNode): void {
    if (!this.isChildOf(node)) throw new Error(`${node._typeName} cannot be a ${this._typeName} child`);
  }
  static assertAreChildren(nodes: Iterable<ModelTreeNode>): void {
    for (const node of nodes) this.assertIsChildren(node);
  }

  /** The node's id. Unless one was given, it is made when it is first read: most nodes are never found by it. */
  get _id(): string {
    return this.#id ?? this.#takeId(this.newId());
  }
  protected newId(): string {
    return modelNodeRegistry.getNextId(this._typeName);
  }
  get hasId(): boolean {
    return this.#id !== undefined;
  }
  #takeId(id: string): string {
    this.#id = id;
    modelNodeRegistry.add(id, this);
    return id;
  }

  /** Whether the node is one of the two ends of its parent's children. */
  get isSentinel(): boolean {
    return false;
  }
  get isSynthetic(): boolean {
    return ModelTreeNode.isSynthetic(this);
  }
  get isLeaf(): boolean {
    return this.head === undefined;
  }

  override get owner(): ModelNode | undefined {
    return this.#parent;
  }

  get parent(): ModelTreeNode | undefined {
    return this.#parent;
  }
  get hasParent(): boolean {
    return this.#parent !== undefined;
  }
  override get hasRoot(): boolean {
    return this.#parent ? this.#parent.hasRoot : this.isRoot;
  }
  override get root(): ModelRoot {
    assertIsDefined(this.#parent, "No parent element in ChildNode");
    return this.#parent.root;
  }
  get isRoot(): boolean {
    return false;
  }

  /** The header, footer or comment that the node stands in. */
  get localRoot(): ModelTreeNode {
    assertIsDefined(this.#parent, "No parent element in ChildNode");
    return this.#parent.localRoot;
  }
  get hasLocalRoot(): boolean {
    return this.#parent?.hasLocalRoot ?? false;
  }
  get isLocalRoot(): boolean {
    return false;
  }
  /** The root of the story that the node stands in: a header, a footer, a comment, or the document itself. */
  get closestRoot(): ModelTreeNode {
    return this.hasLocalRoot ? this.localRoot : this.root;
  }

  /** How many places the node takes in its paragraph. */
  get length(): number {
    return 1;
  }
  get size(): number {
    return Math.max(0, this.length - 1);
  }

  /** The relationships that ids in this node refer to. */
  get currentRels(): RootRelationships | undefined {
    if (this.hasLocalRoot && this.localRoot !== this) return this.localRoot.currentRels;
    return this.hasRoot ? this.root.currentRels : undefined;
  }
  get rootRels(): RootRelationships | undefined {
    return this.hasRoot ? this.root.rels : undefined;
  }

  get firstChild(): ModelTreeNode | undefined {
    return real(this.head) ?? real(this.head?.nextSibling);
  }
  get lastChild(): ModelTreeNode | undefined {
    return real(this.tail) ?? real(this.tail?.prevSibling);
  }
  get childrenCount(): number {
    return this.#childrenCount + (real(this.head) ? 1 : 0) + (real(this.tail) ? 1 : 0);
  }
  get isLastInParent(): boolean {
    return this.#parent !== undefined && this.#parent.lastChild === this;
  }

  /** The children with both sentinels, in order. */
  get children(): Iterable<ModelTreeNode> {
    return chain(this.head, this.tail);
  }
  /** The children as far as they go now: inserting, moving or removing the current one doesn't disturb the walk. */
  get stableChildren(): Iterable<ModelTreeNode> {
    return chain(this.firstChild, this.lastChild);
  }

  getChild(id: string): ModelTreeNode | undefined {
    const node = modelNodeRegistry.get(id);
    return node?.parent === this ? node : undefined;
  }
  /** The ids of all children, and of the two ends. */
  get childIds(): Set<string> {
    return new Set(Array.from(this.children, ({ _id }) => _id));
  }
  hasChild(id: string): boolean {
    return this.getChild(id) !== undefined;
  }

  /** The neighbours within a line of text: an atomic field jumps over its content. */
  get inlineNextSibling(): ModelTreeNode | undefined {
    return this.nextSibling;
  }
  get inlinePrevSibling(): ModelTreeNode | undefined {
    return this.prevSibling;
  }

  /** The ranges (fields, comments, marked spellings) that cover the node. */
  get anchorMeta(): AnchorMeta {
    return (this.#anchorMeta ??= new AnchorMeta());
  }
  get hasAnchorMeta(): boolean {
    return this.#anchorMeta !== undefined;
  }

  /** A key that orders the node among its siblings: see `compareRleKeys`. */
  get index(): string {
    assertIsDefined(
      this.#parent,
      "The index is not defined yet. It will be defined only when inserting node into the document tree. Mostly likely the node is still not inserted",
    );
    if (this.#index === undefined) indexSiblings(this.#parent);
    return this.#index!;
  }
  /** The key, if the node has one already. Only the ordering of siblings sets it. */
  get existingIndex(): string | undefined {
    return this.#index;
  }
  set existingIndex(key: string) {
    this.#index = key;
  }

  get effectiveParent(): ModelTreeNode | undefined {
    const tree = displayedTree();
    return tree ? tree.parentOf(this) : this.#parent;
  }
  get effectiveNextSibling(): ModelTreeNode | undefined {
    const tree = displayedTree();
    return tree ? tree.nextSiblingOf(this) : this.nextSibling;
  }
  get effectivePrevSibling(): ModelTreeNode | undefined {
    const tree = displayedTree();
    return tree ? tree.prevSiblingOf(this) : this.prevSibling;
  }
  get effectiveInlineNextSibling(): ModelTreeNode | undefined {
    const tree = displayedTree();
    return tree ? tree.inlineNextSiblingOf(this) : this.inlineNextSibling;
  }
  get effectiveInlinePrevSibling(): ModelTreeNode | undefined {
    const tree = displayedTree();
    return tree ? tree.inlinePrevSiblingOf(this) : this.inlinePrevSibling;
  }
  get effectiveFirstChild(): ModelTreeNode | undefined {
    const tree = this.head && displayedTree();
    return tree ? tree.firstChildOf(this) : this.firstChild;
  }
  get effectiveLastChild(): ModelTreeNode | undefined {
    const tree = this.head && displayedTree();
    return tree ? tree.lastChildOf(this) : this.lastChild;
  }
  get effectiveHead(): ModelTreeNode | undefined {
    const tree = this.head && displayedTree();
    return tree ? tree.headOf(this) : this.head;
  }
  get effectiveTail(): ModelTreeNode | undefined {
    const tree = this.head && displayedTree();
    return tree ? tree.tailOf(this) : this.tail;
  }
  get effectiveChildren(): Iterable<ModelTreeNode> {
    const tree = this.head && displayedTree();
    return tree ? tree.childrenOf(this) : this.children;
  }
  get effectiveChildrenCount(): number {
    const tree = this.head && displayedTree();
    return tree ? tree.childrenCountOf(this) : this.childrenCount;
  }
  get effectiveIns(): InsRevisionNode | undefined {
    return this.ins && this.#forDisplay(this.ins);
  }
  get effectiveDel(): DelRevisionNode | undefined {
    return this.del && this.#forDisplay(this.del);
  }
  get effectiveChange(): ChangeRevisionNode | undefined {
    return this.change && this.#forDisplay(this.change);
  }
  #forDisplay<Revision>(revision: Revision): Revision | undefined {
    return this.hasRoot ? this.root.revisions?.forDisplay(revision) : undefined;
  }

  /** The next node at the same depth, in this parent or in the ones that follow. */
  get nextTraversal(): ModelTreeNode | undefined {
    return traverse(this, "nextSibling", "parent", "firstChild");
  }
  get prevTraversal(): ModelTreeNode | undefined {
    return traverse(this, "prevSibling", "parent", "lastChild");
  }
  get effectiveNextTraversal(): ModelTreeNode | undefined {
    return traverse(this, "effectiveNextSibling", "effectiveParent", "effectiveFirstChild");
  }
  get effectivePrevTraversal(): ModelTreeNode | undefined {
    return traverse(this, "effectivePrevSibling", "effectiveParent", "effectiveLastChild");
  }

  appendTo(parent: ModelTreeNode): this {
    parent.append(this);
    return this;
  }
  prependTo(parent: ModelTreeNode): this {
    parent.prepend(this);
    return this;
  }
  /** Puts the node after another one. */
  appendToTarget(target: ModelTreeNode): this {
    assertIsDefined(target.#parent, "No parent element in ChildNode");
    target.#parent.appendTarget(target, this);
    return this;
  }
  /** Puts the node before another one. */
  prependToTarget(target: ModelTreeNode): this {
    assertIsDefined(target.#parent, "No parent element in ChildNode");
    target.#parent.prependTarget(target, this);
    return this;
  }
  append(node: ModelTreeNode): this {
    return this.prependTarget(this.tail!, node);
  }
  prepend(node: ModelTreeNode): this {
    return this.appendTarget(this.head!, node);
  }
  prependTarget(target: ModelTreeNode, node: ModelTreeNode): this {
    if (target === this.head) throw new VError("Cannot prepend before head");
    return target === node ? this : this.appendTarget(target.prevSibling!, node);
  }

  /** Puts a node after one of the children, taking it from where it stands. */
  @action
  appendTarget(target: ModelTreeNode, node: ModelTreeNode): this {
    if (target === node) return this;
    if (target === this.tail) throw new VError("Cannot append after tail");
    this.#assertIsChild(target);
    if (node.isSentinel) throw new VError(`Cannot manipulate with head or tail. Received: ${node._typeName}`);
    if (target.nextSibling === node) return this;
    node.unchainSelf();
    const next = target.nextSibling!;
    node.prevSibling = target;
    node.nextSibling = next;
    target.nextSibling = node;
    next.prevSibling = node;
    node.setParent(this);
    target.siblingsChanged();
    node.siblingsChanged();
    next.siblingsChanged();
    this.markChanged();
    displayedTree()?.invalidateContainer(this);
    node.notifyRevisions();
    return this;
  }

  /** Links a child's neighbours to each other. The child still counts as this node's until it is put elsewhere. */
  @action
  unchain(child: ModelTreeNode): this {
    const { prevSibling: prev, nextSibling: next } = child;
    if (child.#parent !== this || !prev || !next) return this;
    prev.nextSibling = next;
    next.prevSibling = prev;
    child.prevSibling = undefined;
    child.nextSibling = undefined;
    child.#index = undefined;
    prev.siblingsChanged();
    next.siblingsChanged();
    this.markChanged();
    displayedTree()?.invalidateContainer(this);
    (real(prev) ?? real(next))?.notifyRevisions();
    return this;
  }
  unchainSelf(): this {
    this.#parent?.unchain(this);
    return this;
  }

  /** Takes a child out of the tree and ends it. */
  @action
  remove(child: ModelTreeNode): this {
    this.#assertIsChild(child);
    this.unchain(child);
    child.destroy();
    return this;
  }
  removeSelf(): this {
    this.#parent?.remove(this);
    return this;
  }

  clearChildren(): this {
    for (const child of chain(real(this.head?.nextSibling), this.tail?.prevSibling)) {
      if (!child.isSentinel) this.remove(child);
    }
    return this;
  }

  /** Replaces the children. Records of the sentinels may stand at the ends of the list. */
  @action
  setChildren(list: readonly Snapshot[] | undefined): this {
    this.clearChildren();
    for (const record of list ?? []) {
      const sentinel = [this.head, this.tail].find((end) => end?._typeName === record._typeName);
      if (sentinel) updateInPlace(sentinel, record);
      else this.append(record instanceof ModelTreeNode ? record : (ModelTreeNode.from(record) as ModelTreeNode));
    }
    return this;
  }

  setParent(parent: ModelTreeNode | undefined): this {
    const previous = this.#parent;
    if (parent === previous) return this;
    if (previous) previous.#childrenCount--;
    if (parent) parent.#childrenCount++;
    this.moveToOwner(parent, () => {
      this.#parent = parent;
    });
    return this;
  }

  /** Gives the node another id, a fresh one unless it is named. */
  refreshId(id = modelNodeRegistry.getNextId()): this {
    if (this.#id !== undefined) modelNodeRegistry.remove(this.#id, this);
    this.#takeId(id);
    this.markChanged();
    return this;
  }

  override update(data: Snapshot, merge = false): this {
    const { _id, head, tail, children, ...members } = data;
    if (head && this.head) updateInPlace(this.head, head, merge);
    if (tail && this.tail) updateInPlace(this.tail, tail, merge);
    super.update(members, merge);
    if (children) this.setChildren(children);
    return this;
  }

  override clone({ id, ...options }: SnapshotOptions & { id?: string } = {}): this {
    const snapshot = this.serialize({ ...options, withId: false, withTypeName: true, withRefs: true })!;
    if (id !== undefined) snapshot._id = id;
    return (this.constructor as typeof ModelTreeNode).from(snapshot) as this;
  }

  override snap(options?: SnapshotOptions): Snapshot | undefined {
    return super.snap({ withId: true, ...options });
  }

  protected override writeMembers(record: Snapshot, options: SnapshotOptions): Snapshot {
    if (options.withId && (this.hasId || (options.drawsIds && !this.isSentinel))) record._id = this._id;
    super.writeMembers(record, options);
    if (!this.head || !this.tail) return record;
    writeSentinel(record, "head", this.head, options);
    writeSentinel(record, "tail", this.tail, options);
    if (options.withChildren === false || this.head.nextSibling === this.tail) return record;
    const written = options.excludeKeys ? { ...options, excludeKeys: undefined } : options;
    record.children = [];
    for (let child = this.head.nextSibling!; child !== this.tail; child = child.nextSibling!) {
      record.children.push(writeNested(child, written));
    }
    return record;
  }

  /** What says which nodes stand where: their kinds and ids, and the digests of all that is below. */
  positionalSnap(): Snapshot {
    const _children = Array.from(this.children, (child) => child.positionalHash());
    return { _typeName: this._typeName, _id: this._id, _children };
  }

  /** A digest of the tree's shape, whatever the look of its nodes. Wait for `modelHasher` before. */
  positionalHash(): string {
    return keptDigest(this, "positionalHash", () => this.positionalSnap());
  }

  /** Lets that digest be made anew, and those of all nodes above. Every change does so. */
  invalidatePositionalHash(): void {
    this.markChanged();
  }

  /** What a printed tree tells of the node beside its kind. */
  prettyExtra(): string {
    return "";
  }

  /** The tree below the node as a text for developers. */
  pretty(options?: PrintOptions): string {
    return treePrinter.pretty(this, options);
  }

  print(options?: PrintOptions): void {
    console.log(this.pretty(options));
  }

  /** Ends the node and everything below it. */
  override destroy(): void {
    if (this.lifecycleState === "destroyed") return;
    if (this.#id !== undefined) modelNodeRegistry.remove(this.#id, this);
    if (this.#parent && this.#parent.lifecycleState !== "destroyed") this.#parent.#childrenCount--;
    super.destroy();
    for (const child of chain(this.head, this.tail)) child.destroy();
  }

  /** Called when the node has got another neighbour. */
  protected siblingsChanged(): void {}

  /** Tells the document's tracked changes that something about this node, or next to it, is different. */
  protected notifyRevisions(): void {
    if (this.hasRoot) this.root.revisions?.invalidate(this);
  }

  #assertIsChild(node: ModelTreeNode): void {
    assert(node.#parent === this, "Element is not part of current tree, manipulate with other parent child");
  }
}

/** A node without children. */
export class ModelLeafNode extends ModelTreeNode {
  static override get isLeaf(): boolean {
    return true;
  }
}

/** One of the two ends of a node's children. Its id is made from the parent's, by which it is also found. */
class SentinelNode extends ModelLeafNode {
  override get isSentinel(): boolean {
    return true;
  }
  override get length(): number {
    return 0;
  }
}

@registerNodeType
export class HeadNode extends SentinelNode {
  static override _typeName: string | undefined = "H";

  override get _id(): string {
    return idGenerator.head(this.parent!._id);
  }
}

@registerNodeType
export class TailNode extends SentinelNode {
  static override _typeName: string | undefined = "T";

  override get _id(): string {
    return idGenerator.tail(this.parent!._id);
  }
}

function real(node: ModelTreeNode | undefined): ModelTreeNode | undefined {
  return node && !ModelTreeNode.isSynthetic(node) ? node : undefined;
}

/** The nodes from one sibling to another, taking each step before the node is handed out. */
function* chain(first: ModelTreeNode | undefined, last: ModelTreeNode | undefined): Generator<ModelTreeNode> {
  for (let node = first; node && last; ) {
    const next: ModelTreeNode | undefined = node === last ? undefined : node.nextSibling;
    yield node;
    node = next;
  }
}

function traverse(
  node: ModelTreeNode,
  sibling: "nextSibling" | "prevSibling" | "effectiveNextSibling" | "effectivePrevSibling",
  parent: "parent" | "effectiveParent",
  entry: "firstChild" | "lastChild" | "effectiveFirstChild" | "effectiveLastChild",
): ModelTreeNode | undefined {
  const next = node[sibling];
  if (next) return real(next) ?? traverse(next, sibling, parent, entry);
  const above = node[parent];
  return above && traverse(above, sibling, parent, entry)?.[entry];
}

/** Sentinels that carry nothing of their own are left out: the node makes them anyway. */
function writeSentinel(record: Snapshot, key: "head" | "tail", node: ModelTreeNode, options: SnapshotOptions): void {
  const forMembers = optionsForMembers(options);
  const written = node.serialize(forMembers);
  if (!written || Object.keys(written).every((name) => name === "_typeName")) return;
  record[key] = options.nestedCallMethodName ? writeNested(node, forMembers) : written;
}
