import { action, idGenerator } from "@zorvy/signals";
import { assert, assertIsDefined, VError } from "@zorvy/utils";
import type { RootRelationships } from "../model/relationships/RootRelationships.ts";
import type { ChangeRevisionNode } from "../model/revisions/ChangeRevisionNode.ts";
import type { DelRevisionNode, InsRevisionNode } from "../model/revisions/revisionNodes.ts";
import { AnchorMeta } from "./AnchorMeta.ts";
import { cachedDigest } from "./cachedDigest.ts";
import { displayedTree } from "./displayedTree.ts";
import { nodeField, reference, updateNodeInPlace } from "./fields.ts";
import { Identical } from "./Identical.ts";
import { indexSiblings } from "./indexSiblings.ts";
import { ModelNode, type NodeClass, serializeNestedNode } from "./ModelNode.ts";
import { modelNodeRegistry } from "./ModelNodeRegistry.ts";
import type { ModelRoot } from "./ModelRoot.ts";
import { findNodeType, registerNodeType } from "./nodeTypes.ts";
import { optionsForMembers, type Snapshot, type SnapshotOptions } from "./SnapshotOptions.ts";
import { type PrintOptions, treePrinter } from "./TreePrinter.ts";

/**
 * A node of the document tree. Its children are a linked list between two sentinels, `head` and `tail`.
 *
 * The `effective…` members describe the tree as it is displayed, where revisions can hide or join nodes. All others
 * describe the stored tree.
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

  /** The revisions that inserted, deleted or reformatted this node. */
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

  /** An `id` that isn't a valid node id is ignored. */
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

  /** Returns the node with the snapshot's id, updated from the snapshot, or a new node if there is none. */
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

  /** Creates a node with the id of the snapshot. A node that already has this id gets a new one. */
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

  /**
   * Whether the node is a plain sentinel. A paragraph mark also ends the children of its paragraph, but has content of
   * its own.
   */
  static isSynthetic(node: ModelTreeNode): boolean {
    return node._typeName === "H" || node._typeName === "T";
  }

  /** Whether the node is a child of a node of this class. Sentinels don't count. */
  static isChildOf(node: ModelTreeNode): boolean {
    const { parent } = node;
    return parent !== undefined && Identical.is.call(this, parent) && node !== parent.head && node !== parent.tail;
  }

  /** Whether the node is the first sentinel of a node of this class; `isTailOf`: the last one. */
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

  /**
   * The id of the node. If the constructor got none, it is generated when first read, because most nodes are never
   * looked up by id.
   */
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

  /** Whether the node is the head or the tail of its parent's children. */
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

  /** The root of the header, footer or comment that contains the node. */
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
  /** The root of the text that contains the node: a header, a footer, a comment, or the document itself. */
  get closestRoot(): ModelTreeNode {
    return this.hasLocalRoot ? this.localRoot : this.root;
  }

  /** The number of characters that the node counts as in its paragraph. */
  get length(): number {
    return 1;
  }
  get size(): number {
    return Math.max(0, this.length - 1);
  }

  /** The relationships that relationship ids in this node refer to. */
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
  /**
   * The children without plain sentinels. The current one can be moved or removed, and others inserted, during
   * iteration.
   */
  get stableChildren(): Iterable<ModelTreeNode> {
    return chain(this.firstChild, this.lastChild);
  }

  getChild(id: string): ModelTreeNode | undefined {
    const node = modelNodeRegistry.get(id);
    return node?.parent === this ? node : undefined;
  }
  /** The ids of all children and of both sentinels. */
  get childIds(): Set<string> {
    return new Set(Array.from(this.children, ({ _id }) => _id));
  }
  hasChild(id: string): boolean {
    return this.getChild(id) !== undefined;
  }

  /** The siblings within a line of text. For the start of an atomic field, this is the sibling after its content. */
  get inlineNextSibling(): ModelTreeNode | undefined {
    return this.nextSibling;
  }
  get inlinePrevSibling(): ModelTreeNode | undefined {
    return this.prevSibling;
  }

  /** The ranges that cover the node: fields, comments, ignored spelling errors. */
  get anchorMeta(): AnchorMeta {
    return (this.#anchorMeta ??= new AnchorMeta());
  }
  get hasAnchorMeta(): boolean {
    return this.#anchorMeta !== undefined;
  }

  /** A key that gives the order of the node among its siblings: see `compareRleKeys`. */
  get index(): string {
    assertIsDefined(
      this.#parent,
      "The index is not defined yet. It will be defined only when inserting node into the document tree. Mostly likely the node is still not inserted",
    );
    if (this.#index === undefined) indexSiblings(this.#parent);
    return this.#index!;
  }
  /** The key if it has been generated, otherwise `undefined`. Only `indexSiblings` sets it. */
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

  /** The next node at the same depth, in this parent or in a following one. */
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
  /** Inserts the node after `target`. */
  appendToTarget(target: ModelTreeNode): this {
    assertIsDefined(target.#parent, "No parent element in ChildNode");
    target.#parent.appendTarget(target, this);
    return this;
  }
  /** Inserts the node before `target`. */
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

  /** Inserts `node` after the child `target`, and removes it from its previous position. */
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

  /** Removes a child from the list of children. Its `parent` stays the same until it is inserted elsewhere. */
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

  /** Removes a child from the tree and destroys it. */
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

  /** Replaces the children. The first and the last item of `list` may be records of the sentinels. */
  @action
  setChildren(list: readonly Snapshot[] | undefined): this {
    this.clearChildren();
    for (const record of list ?? []) {
      const sentinel = [this.head, this.tail].find((end) => end?._typeName === record._typeName);
      if (sentinel) updateNodeInPlace(sentinel, record);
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

  /** Changes the id of the node, by default to a new one. */
  refreshId(id = modelNodeRegistry.getNextId()): this {
    if (this.#id !== undefined) modelNodeRegistry.remove(this.#id, this);
    this.#takeId(id);
    this.markChanged();
    return this;
  }

  override update(data: Snapshot, merge = false): this {
    const { _id, head, tail, children, ...members } = data;
    if (head && this.head) updateNodeInPlace(this.head, head, merge);
    if (tail && this.tail) updateNodeInPlace(this.tail, tail, merge);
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
      record.children.push(serializeNestedNode(child, written));
    }
    return record;
  }

  /** Returns the structure of the tree below the node: types, ids and digests of the children. */
  positionalSnap(): Snapshot {
    const _children = Array.from(this.children, (child) => child.positionalHash());
    return { _typeName: this._typeName, _id: this._id, _children };
  }

  /** Returns a digest of the tree's structure, without the data of its nodes. Wait for `modelHasher` first. */
  positionalHash(): string {
    return cachedDigest(this, "positionalHash", () => this.positionalSnap());
  }

  /** Discards the cached digest of the structure in the node and its owners. Every change does this, too. */
  invalidatePositionalHash(): void {
    this.markChanged();
  }

  /** Additional text for the node in a printed tree. */
  prettyExtra(): string {
    return "";
  }

  /** Returns the tree below the node as text for developers. */
  pretty(options?: PrintOptions): string {
    return treePrinter.pretty(this, options);
  }

  print(options?: PrintOptions): void {
    console.log(this.pretty(options));
  }

  /** Destroys the node and its descendants. */
  override destroy(): void {
    if (this.lifecycleState === "destroyed") return;
    if (this.#id !== undefined) modelNodeRegistry.remove(this.#id, this);
    if (this.#parent && this.#parent.lifecycleState !== "destroyed") this.#parent.#childrenCount--;
    super.destroy();
    for (const child of chain(this.head, this.tail)) child.destroy();
  }

  /** Called when a sibling next to the node has changed. */
  protected siblingsChanged(): void {}

  /** Notifies the document's revisions that this node or a sibling next to it has changed. */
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

/**
 * The head or tail of a node's children. Its id is derived from the id of the parent, so it needs no entry in the
 * registry.
 */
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

/**
 * Yields the siblings from `first` to `last`. Reads the next sibling before each node is yielded, so that the node can
 * be removed.
 */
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

/** Writes a sentinel into the record. A sentinel without data is omitted, because the parent creates it anyway. */
function writeSentinel(record: Snapshot, key: "head" | "tail", node: ModelTreeNode, options: SnapshotOptions): void {
  const forMembers = optionsForMembers(options);
  const written = node.serialize(forMembers);
  if (!written || Object.keys(written).every((name) => name === "_typeName")) return;
  record[key] = options.nestedCallMethodName ? serializeNestedNode(node, forMembers) : written;
}
