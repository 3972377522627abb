/*
 * Keeps the children of a node in two structures: a chain of next and prev links that gives their
 * order, and a private map that finds them by id. The methods append, prepend and prependTarget
 * all end in appendTarget, which links the node and then has setParent update the maps.
 * Constructing a node registers it in the shared egTreeNodeStore, and from looks there first, so a
 * snapshot with a known id changes the existing node. Otherwise the snapshot passes through
 * create, define and setChildren.
 */
import { VError } from "@zorvy/utils";
import { EgChildNode } from "./EgChildNode.ts";
import { EgModelNode, type EgSnapshot, type EgSnapshotOptions } from "./EgModelNode.ts";
import { egTreeNodeStore } from "./EgTreeNodeStore.ts";
import { egFrozen, readAliased, serializedFields, serializeField } from "./fields.ts";
import { proxyCollection } from "./ProxyCollection.ts";
import { egUpdateSetter } from "./setters.ts";

type FixedNodeClass = new (id: string) => EgTreeNode;

/** A node whose children are a linked list between a head and a tail node. */
export abstract class EgTreeNode extends EgChildNode {
  /** The classes of the head and tail, set by the schema. */
  static Head: FixedNodeClass;
  static Tail: FixedNodeClass;

  @serializeField("_h")
  @egUpdateSetter
  accessor head: EgTreeNode | undefined;

  @serializeField("_t")
  @egUpdateSetter
  accessor tail: EgTreeNode | undefined;

  @serializeField("_id")
  @egFrozen
  accessor _id: string;

  /**
   * The adapter has no set, so this view is read-only. Children change through methods such as
   * append, setChildren and remove.
   */
  @serializeField("_c")
  @egFrozen
  accessor children = proxyCollection<EgTreeNode>({
    get: (id) => this.getChild(id),
    has: (id) => this.hasChild(id),
    iterable: { [Symbol.iterator]: () => this.#chain() },
  });

  next: EgTreeNode | undefined;
  prev: EgTreeNode | undefined;
  /**
   * Holds the children by id, head and tail included, whatever their place in the chain. Entries
   * are added in setParent and deleted in #leaveParent.
   */
  readonly #children = new Map<string, EgTreeNode>();

  constructor(id?: string) {
    super();
    this._id = id ?? egTreeNodeStore.getNextId();
    egTreeNodeStore.add(this);
    // Head and tail are tree nodes and run this constructor too. If their classes are leaves, they
    // get no ends of their own and the recursion stops.
    if (!this.static.isLeaf) this.fillHeadAndTail();
  }

  /** If a node with the same id exists, updates that one from the snapshot. */
  static override from<T extends EgModelNode>(
    this: (abstract new (...args: any[]) => T) & { _typeName: string | undefined },
    snapshot: EgSnapshot,
  ): T {
    // A snapshot without _id finds nothing here and leads to a new node.
    const known = egTreeNodeStore.get(snapshot._id);
    if (!known) return EgModelNode.from.call(this as any, snapshot) as T;
    EgModelNode.asserts.call(this as any, known, `Node ${snapshot._id} is not instance of ${this.name}`);
    return known.update(snapshot) as EgModelNode as T;
  }

  static override create<T extends EgModelNode>(
    this: (abstract new (...args: any[]) => T) & { _typeName: string | undefined },
    snapshot: EgSnapshot,
    ...args: unknown[]
  ): T {
    // Without extra arguments, the constructor gets the id of the snapshot. If that is undefined,
    // it takes the next id from the store.
    return new (this as any)(...(args.length ? args : [snapshot._id]));
  }

  get static(): typeof EgTreeNode {
    return this.constructor as typeof EgTreeNode;
  }

  /** `undefined` for a node that isn't in a tree. */
  override get root(): EgChildNode | undefined {
    return this._parent?.root;
  }

  /**
   * Follows the order in which the map received the children, not the chain, and includes the ids
   * of head and tail. Moving a child within the same parent doesn't change this order.
   */
  get childIds(): string[] {
    return [...this.#children.keys()];
  }

  getChild(id: string): EgTreeNode | undefined {
    return this.#children.get(id);
  }

  hasChild(id: string): boolean {
    return this.#children.has(id);
  }

  fillHeadAndTail(): void {
    const { Head, Tail } = this.static;
    // Node "a" gets the ends "head/a" and "tail/a". They are linked directly because append needs
    // a tail that already has a prev.
    this.head = new Head(`head/${this._id}`).setParent(this);
    this.tail = new Tail(`tail/${this._id}`).setParent(this);
    this.#linkEnds();
  }

  override define(snapshot: EgSnapshot): this {
    // Takes the children out under both their name and their alias, because the collection isn't
    // writable; setChildren reads them separately once the other members are set.
    const { children, [serializedFields(this.static).get("children")!]: _, ...rest } = snapshot;
    super.define(rest);
    return this.setChildren(readAliased(this.static, snapshot, "children") as EgSnapshot[] | undefined);
  }

  /** Replaces the children. The first element of `list` is the head, the last one the tail. */
  setChildren(list: readonly EgSnapshot[] = []): this {
    // Clearing comes first and also takes the old children out of the store, so from creates new
    // nodes for their ids instead of reusing the old objects. With the list h, a, b, t, the
    // existing head is updated from h and the tail from t, while a and b are appended.
    this.clear();
    if (!list.length) return this;
    this.head?.update(list[0]!);
    this.tail?.update(list.at(-1)!);
    for (const child of list.slice(1, -1)) this.append(EgTreeNode.from(child) as EgTreeNode);
    return this;
  }

  clear(): void {
    // Goes through a copy, since remove deletes from the map. Head and tail stay, so the node can
    // take children again.
    for (const child of [...this.#children.values()]) if (child !== this.head && child !== this.tail) child.remove();
    this.#linkEnds();
  }

  /** Inserts a node after this one. */
  appendTarget(node: EgTreeNode): this {
    // Must run before next is read. If the chain is a, b, c and b is inserted after a, unchaining
    // first makes c the next of a; otherwise b would become its own next.
    node.unchain();
    const { next } = this;
    [node.prev, node.next, this.next] = [this, next, node];
    if (next) next.prev = node;
    node.setParent(this._parent);
    return this;
  }

  appendTargetTo(node: EgTreeNode): this {
    node.appendTarget(this);
    return this;
  }

  /** Inserts a node before this one. */
  prependTarget(node: EgTreeNode): this {
    // An unchained node has no prev either, so the error also occurs for it.
    if (!this.prev) throw new VError("Cannot prepend to a head node");
    this.prev.appendTarget(node);
    return this;
  }

  prependTargetTo(node: EgTreeNode): this {
    node.prependTarget(this);
    return this;
  }

  /** Adds a child at the end. */
  append(node: EgTreeNode): this {
    if (!this.tail) throw new VError("Cannot append to node without tail node");
    this.tail.prependTarget(node);
    return this;
  }

  appendTo(node: EgTreeNode): this {
    node.append(this);
    return this;
  }

  /** Adds a child at the start. */
  prepend(node: EgTreeNode): this {
    if (!this.head) throw new VError("Cannot prepend to node without head node");
    this.head.appendTarget(node);
    return this;
  }

  prependTo(node: EgTreeNode): this {
    node.prepend(this);
    return this;
  }

  /** Removes the node from the list of children. It keeps its parent until it gets another one. */
  unchain(): this {
    // Joins the two neighbours. The parent's map isn't touched, so getChild still finds the node
    // while iterating the children skips it.
    if (this.prev) this.prev.next = this.next;
    if (this.next) this.next.prev = this.prev;
    this.prev = this.next = undefined;
    return this;
  }

  remove(): this {
    this.unchain();
    egTreeNodeStore.remove(this._id);
    return this.setParent(undefined);
  }

  override setParent(parent: EgChildNode | undefined): this {
    if (parent === this._parent) return this;
    // Has to run before the parent changes, because it deletes the node from the map of the
    // current _parent. The chain isn't touched here; that is up to the callers.
    this.#leaveParent();
    super.setParent(parent);
    if (parent instanceof EgTreeNode) parent.#children.set(this._id, this);
    return this;
  }

  override destroy(): void {
    this.#leaveParent();
    egTreeNodeStore.remove(this._id);
  }

  override serialize(options: EgSnapshotOptions = {}): EgSnapshot {
    const { withChildren = true, withId = false, excludeKeys = new Set() } = options;
    if (!withChildren) excludeKeys.add("children");
    // Nested nodes get the same options and set, so ids and children are left out at every depth.
    if (!withId) excludeKeys.add("_id");
    return super.serialize({ ...options, excludeKeys });
  }

  override data(options?: EgSnapshotOptions): EgSnapshot {
    return super.data({ withId: false, ...options });
  }

  override snap(options?: EgSnapshotOptions): EgSnapshot {
    return super.snap({ withId: true, ...options });
  }

  override hash(options?: EgSnapshotOptions): string {
    return super.hash({ withChildren: false, ...options });
  }

  /** The copy gets a new id unless `id` is given. */
  override clone({ id, ...options }: EgSnapshotOptions & { readonly id?: string } = {}): this {
    // Ids are left out of nested nodes too. With them, from would find the original children in
    // the store and move them into the copy. A given id applies to the outermost node only and
    // must not be in use, or from updates the node that has it.
    const snapshot = this.serialize({ ...options, withId: false, withTypeName: true });
    return this.static.from(id === undefined ? snapshot : { ...snapshot, _id: id }) as EgModelNode as this;
  }

  #linkEnds(): void {
    if (this.head) this.head.next = this.tail;
    if (this.tail) this.tail.prev = this.head;
  }

  #leaveParent(): void {
    if (this._parent instanceof EgTreeNode) this._parent.#children.delete(this._id);
  }

  *#chain(): Generator<EgTreeNode, undefined> {
    // Reads next only after the consumer is done with the child. Removing that child during
    // iteration clears its next and ends the loop early, so copy the children first.
    for (let child = this.head; child; child = child.next) yield child;
  }
}
