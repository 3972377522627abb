import { reactivityOf, runInAction } from "@zorvy/signals";
import {
  assert,
  assertIsDefined,
  assertString,
  isPlainObject,
  plainCopy,
  runToEnd,
  stopCounter,
  type Task,
} from "@zorvy/utils";
import { applyData, deepMerge } from "./applyData.ts";
import { Collection } from "./Collection.ts";
import { cachedDigest } from "./cachedDigest.ts";
import type { DataOf } from "./DataOf.ts";
import { Identical } from "./Identical.ts";
import { modelRefStore } from "./ModelRefStore.ts";
import type { ModelRoot } from "./ModelRoot.ts";
import { declaredMembers, type MemberTraits, memberTraits } from "./members.ts";
import { currentTimestamp, recordChange } from "./modelClock.ts";
import { findNodeType } from "./nodeTypes.ts";
import {
  type DigestMethod,
  extractSharedBodies,
  optionsForMembers,
  type Snapshot,
  type SnapshotOptions,
} from "./SnapshotOptions.ts";
import type { UnsupportedData } from "./UnsupportedData.ts";

/** Fired when a node becomes part of a document, or moves to another one. */
export interface RootChange {
  root: ModelRoot;
  prev: ModelRoot | undefined;
}

type RootListener = ((change: RootChange) => void) | ModelNode;

/** A class of nodes, abstract ones included. */
export type NodeClass<T extends ModelNode = ModelNode> = (abstract new (
  ...args: any[]
) => T) & {
  _typeName: string | undefined;
};

const noUnsupportedData: Readonly<UnsupportedData> = Object.freeze({});

/**
 * The base class of everything a document consists of: the nodes of its tree, and the property records, styles and
 * revisions that belong to these nodes.
 *
 * Each class has a type name. A node is written as plain data by `serialize`, `data` and `snapToPixel`, and read by
 * `from`. It is created in two steps, construction and `define`, so that nodes that refer to each other all exist
 * before their members are set. Data without a member is kept in `unsupported` and written back to the file.
 */
export class ModelNode extends Identical {
  #changedAt = currentTimestamp();
  #unsupported: UnsupportedData | undefined;
  #rootListeners: Set<RootListener> | undefined;

  /** The timestamp of the last change in the node or in anything it owns: see `takeTimestamp`. */
  get changedAt(): number {
    return this.#changedAt;
  }

  /** Paths of the values that the data of a node of this class must have. */
  static get needs(): readonly (readonly string[])[] {
    return [];
  }

  /** Returns the class that reads snapshots with this type name. It must be this class or derive from it. */
  static implemented<T extends ModelNode>(this: NodeClass<T>, typeName: string): NodeClass<T> & typeof ModelNode {
    if (this._typeName !== undefined) {
      assert(
        this._typeName === typeName,
        `TypeNames not matched in ModelNode.implemented. Defined: ${this._typeName}, received: ${typeName}`,
      );
      return this as any;
    }
    const Class = findNodeType(typeName);
    assertIsDefined(Class, `Not found class for typeName ${typeName}`);
    assert(Class === this || Class.prototype instanceof this, `Expected class ${Class._typeName} extends ${this.name}`);
    return Class;
  }

  /** Creates a node, with everything in it, from a snapshot. */
  static from<T extends ModelNode>(this: NodeClass<T>, snapshot: Snapshot): T {
    const Class: typeof ModelNode = this as any;
    if (this._typeName === undefined) {
      assertString(snapshot._typeName, "Expected string _typeName value");
      return Class.implemented(snapshot._typeName).from(snapshot) as T;
    }
    if (snapshot._refs === undefined && snapshot._ref === undefined) return Class.new(snapshot) as T;
    const { _refs, _ref, ...data } = snapshot;
    const { nodes } = modelRefStore;
    const outermost = nodes.length === 0;
    try {
      if (_refs?.length) runToEnd(defineSharedNodes(_refs));
      if (_ref === undefined) return Class.new(data) as T;
      const node = nodes[_ref];
      assert(
        Identical.is.call(this as any, node),
        `Saved ref has not expected _typeName ${node?._typeName}, expected ${this._typeName}`,
      );
      return node as T;
    } finally {
      if (outermost) modelRefStore.clear();
    }
  }

  /** Constructs the empty node that `define` then fills from the snapshot. */
  static create<T extends ModelNode>(this: NodeClass<T>, _snapshot: Snapshot, ...args: unknown[]): T {
    return new (this as any)(...args);
  }

  static new<T extends ModelNode>(this: NodeClass<T>, snapshot: DataOf<T>, ...args: unknown[]): T {
    return (this as any).create(snapshot, ...args).define(snapshot);
  }

  /** The node that this one belongs to: its parent in the tree, or the node that has it as a member. */
  get owner(): ModelNode | undefined {
    return undefined;
  }

  get hasRoot(): boolean {
    return this.owner?.hasRoot ?? false;
  }

  /** The document. Throws if the node isn't part of one: check `hasRoot` first. */
  get root(): ModelRoot {
    return this.owner!.root;
  }

  /** Data that was read with the node and has no member. It is written back to the file unchanged. */
  get unsupported(): Readonly<UnsupportedData> {
    return this.#unsupported ?? noUnsupportedData;
  }

  set unsupported(data: Readonly<UnsupportedData> | undefined) {
    this.#unsupported = data && Object.keys(data).length ? data : undefined;
    this.markChanged();
  }

  /** Sets the members of a new node from its snapshot. */
  define(snapshot: Snapshot): this {
    return this.update(snapshot);
  }

  /**
   * Sets members from `data`. With `merge`, values that `data` doesn't mention stay in nested records. `undefined`
   * removes a value, also from `unsupported`. Observers are notified once, after all changes.
   */
  update(data: Snapshot, merge = false): this {
    if (reactivityOf(this).reactive) runInAction(() => this.#write(data, merge));
    else this.#write(data, merge);
    return this;
  }

  #write(data: Snapshot, merge: boolean): void {
    const leftovers = applyData(this, memberTraits(this.constructor), data, merge);
    if ("unsupported" in data && data.unsupported === undefined) this.#unsupported = undefined;
    if (leftovers) this.unsupported = deepMerge(plainCopy(this.#unsupported) ?? {}, leftovers);
    this.markChanged();
  }

  /** Sets one member, or a value in `unsupported` if there is no such member. */
  setProp(key: string, value: unknown): this {
    return this.update({ [key]: value });
  }

  /** Marks the node and its owners as changed. Members declared with the field decorators call this themselves. */
  markChanged(): void {
    if (this.#changedAt === currentTimestamp()) return;
    this.#changedAt = recordChange();
    this.owner?.markChanged();
  }

  /** Discards the cached digests of the node and its owners. Every change does this, too. */
  invalidateHash(): void {
    this.markChanged();
  }

  /** Marks the node as never changed. Only correct directly after its creation. */
  forgetChanges(): void {
    this.#changedAt = 0;
  }

  /** Returns the node as plain data. */
  serialize(options: SnapshotOptions = {}): Snapshot | undefined {
    if (!options.withRefs) return this.writeMembers({}, options);
    const isTop = !options.rootRefs;
    const shared = isTop ? { ...options, refs: options.refs ?? new Map(), rootRefs: [] } : options;
    const refs = shared.refs!;
    const rootRefs = shared.rootRefs!;
    const known = refs.get(this);
    if (known) {
      if (known._ref === undefined) {
        known._ref = rootRefs.length;
        known._typeName = this._typeName;
        (rootRefs as Snapshot[]).push(known);
      }
      return { _ref: known._ref, _typeName: this._typeName };
    }
    const record: Snapshot = {};
    refs.set(this, record);
    this.writeMembers(record, shared);
    if (isTop) record._refs = extractSharedBodies(rootRefs);
    return record;
  }

  /** Returns the node as plain data, without `unsupported`. */
  data(options?: SnapshotOptions): Snapshot | undefined {
    return this.serialize({ withUnsupported: false, ...options });
  }

  /** Returns the node as plain data, with `unsupported` and with the ids of tree nodes. */
  snap(options?: SnapshotOptions): Snapshot | undefined {
    return this.serialize(options);
  }

  /**
   * Returns a digest of the node's data without revisions. Equal data has the same digest. It is cached until the data
   * changes, and `options` are ignored while it is cached. Wait for `modelHasher` first.
   */
  snapHash(options?: SnapshotOptions): string | undefined {
    return this.#snapHash("snapHash", options);
  }

  /** Like `snapHash`, but includes the revisions. */
  snapHashWithRevisions(options?: SnapshotOptions): string {
    return this.#snapHash("snapHashWithRevisions", options);
  }

  #snapHash(nestedCallMethodName: DigestMethod, options?: SnapshotOptions): string {
    const read = () => this.snap({ nestedCallMethodName, withUnsupported: false, drawsIds: true, ...options });
    return cachedDigest(this, nestedCallMethodName, read);
  }

  clone(options?: SnapshotOptions): this {
    const snapshot = this.serialize({ ...options, withTypeName: true, withRefs: true });
    return (this.constructor as typeof ModelNode).from(snapshot!) as this;
  }

  /** Destroys the node together with `owner`. */
  connectDestroy(owner: ModelNode): void {
    owner.unsubscriber.add(this);
  }
  disconnectDestroy(owner: ModelNode | undefined): void {
    owner?.unsubscriber.delete(this);
  }

  /** Calls `callback` with the document, now or as soon as the node is part of one. */
  whenRoot(callback: (root: ModelRoot) => void): void {
    if (this.hasRoot) {
      callback(this.root);
      return;
    }
    const stop = this.addRootChangedListener(({ root }) => {
      stop();
      this.unsubscriber.delete(stop);
      callback(root);
    });
    this.onDestroy(stop);
  }

  /**
   * Adds a listener for changes of the document that the node is part of. Nodes notify their descendants only while
   * there is a listener.
   */
  addRootChangedListener(listener: RootListener): () => void {
    if (!this.#rootListeners) {
      this.#rootListeners = new Set();
      this.owner?.addRootChangedListener(this);
    }
    this.#rootListeners.add(listener);
    return () => this.#removeRootChangedListener(listener);
  }

  #removeRootChangedListener(listener: RootListener): void {
    if (!this.#rootListeners?.delete(listener) || this.#rootListeners.size) return;
    this.#rootListeners = undefined;
    const { owner } = this;
    if (owner) owner.#removeRootChangedListener(this);
  }

  #emitRootChange(change: RootChange): void {
    for (const listener of this.#rootListeners ?? []) {
      if (typeof listener === "function") listener(change);
      else listener.#emitRootChange(change);
    }
  }

  /** Whether the node has no data: its snapshot would only contain the type name. */
  get isBlank(): boolean {
    if (this.#unsupported) return false;
    const traits = memberTraits(this.constructor);
    return declaredMembers(this.constructor).every((name) => {
      const value = valueForSnapshot(this, name, traits[name]!);
      return value === undefined || (value instanceof Collection && value.isEmpty);
    });
  }

  /**
   * Moves the node from its owner to another. `link` must change what `owner` returns. Marks both owners as changed,
   * unless `isChange` is false because the owner has only created the node for reading.
   */
  protected moveToOwner(owner: ModelNode | undefined, link: () => void, isChange = true): void {
    const previousOwner = this.owner;
    const listened = this.#rootListeners !== undefined;
    const prev = listened && this.hasRoot ? this.root : undefined;
    if (listened && previousOwner) previousOwner.#removeRootChangedListener(this);
    link();
    if (isChange) {
      previousOwner?.markChanged();
      owner?.markChanged();
    }
    if (!listened) return;
    if (this.hasRoot && this.root !== prev) this.#emitRootChange({ root: this.root, prev });
    if (this.#rootListeners) owner?.addRootChangedListener(this);
  }

  /** Writes the members into `record`. Subclasses add what they store in another way. */
  protected writeMembers(record: Snapshot, options: SnapshotOptions): Snapshot {
    const { excludeKeys, preserveUndefined } = options;
    const forMembers = optionsForMembers(options);
    const traits = memberTraits(this.constructor);
    if (options.withTypeName !== false) record._typeName = this._typeName;
    for (const name of declaredMembers(this.constructor)) {
      if (excludeKeys?.has(name)) continue;
      let value = valueForSnapshot(this, name, traits[name]!);
      if (traits[name]!.holdsNode && isPlainObject(value)) {
        if (options.withWaitingData) {
          record[name] = value;
          continue;
        }
        value = (this as any)[name];
      }
      if (value === undefined && !preserveUndefined) continue;
      const written = this.#writeValue(value, forMembers);
      if (written !== undefined || (preserveUndefined && !(value instanceof Collection))) record[name] = written;
    }
    if (this.#unsupported && options.withUnsupported !== false) record.unsupported = plainCopy(this.#unsupported);
    if (options.withHash) record._hash = this.snapHash();
    return record;
  }

  /**
   * Serializes a collection that a member holds. Returns `undefined` if it is empty. Subclasses can write a collection
   * differently.
   */
  protected serializeCollection(entries: Collection<any>, options: SnapshotOptions): Snapshot | unknown[] | undefined {
    return entries.mode === "array"
      ? this.serializeCollectionAsArray(entries, options)
      : this.serializeCollectionAsRecord(entries, options);
  }
  protected serializeCollectionAsRecord(entries: Collection<any>, options: SnapshotOptions): Snapshot | undefined {
    const record: Snapshot = {};
    for (const [key, entry] of entries.entries()) record[String(key)] = this.#writeValue(entry, options);
    return Object.keys(record).length ? record : undefined;
  }
  protected serializeCollectionAsArray(entries: Collection<any>, options: SnapshotOptions): unknown[] | undefined {
    const list = Array.from(entries, (entry) => this.#writeValue(entry, options));
    return list.length ? list : undefined;
  }

  #writeValue(value: unknown, options: SnapshotOptions): unknown {
    if (typeof value !== "object" || value === null) return value;
    if (value instanceof ModelNode) return writeNode(value, options);
    return value instanceof Collection ? this.serializeCollection(value, options) : plainCopy(value);
  }
}

/**
 * Returns the value that a snapshot contains for a member. Doesn't create a node that is only created on reading, and
 * omits such a node while it is blank.
 */
function valueForSnapshot(node: ModelNode, name: string, { peek, holdsNode }: MemberTraits): unknown {
  if (!peek) return (node as any)[name];
  const value = peek(node);
  return holdsNode && (value as ModelNode | undefined)?.isBlank ? undefined : value;
}

function writeNode(node: ModelNode, options: SnapshotOptions): unknown {
  if (options.withCrdtRefs && (node as any).isLocalRoot) {
    return { _id: (node as any)._id, _typeName: node._typeName, __primitive: true };
  }
  return serializeNestedNode(node, options);
}

/** Serializes a node within a snapshot: as its data, or as its digest. */
export function serializeNestedNode(node: ModelNode, options: SnapshotOptions): any {
  return options.nestedCallMethodName ? node[options.nestedCallMethodName](options) : node.serialize(options);
}

/** Creates all shared nodes before setting their members, so that they can refer to each other. */
export function* defineSharedNodes(refs: readonly Snapshot[]): Task<void> {
  const { nodes, bodies } = modelRefStore;
  const counter = stopCounter(200);
  for (const body of refs) {
    if (counter.incStopCounter()) yield;
    assertIsDefined(body._typeName, "Cannot create ref without defined _typeName");
    nodes.push(ModelNode.implemented(body._typeName).create(body) as ModelNode);
    bodies.push(body);
  }
  for (const [index, body] of refs.entries()) {
    if (counter.incStopCounter()) yield;
    nodes[index]!.define(body);
  }
}
