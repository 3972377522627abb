import { type Task, VError } from "@zorvy/utils";
import type { Control } from "../controls/Control.ts";
import { NodeRegistry, type NodeRegistryOptions } from "../registry/NodeRegistry.ts";
import { ChangeLog } from "./ChangeLog.ts";
import type { CutProperties } from "./CutChange.ts";
import { DeleteChange } from "./DeleteChange.ts";
import { InsertChange } from "./InsertChange.ts";
import { JoinChange } from "./JoinChange.ts";
import { Journal } from "./Journal.ts";
import { MoveChange } from "./MoveChange.ts";
import { type NewNode, NodeStore, type StoredProperties } from "./NodeStore.ts";
import { PropertyHolder } from "./PropertyHolder.ts";
import { checkUpdate, type PropertyUpdate, recordsOn } from "./properties.ts";
import { holderOf, ReplicaNode } from "./ReplicaNode.ts";
import { SplitChange } from "./SplitChange.ts";
import { SplitTextChange } from "./SplitTextChange.ts";
import { TextStore } from "./TextStore.ts";
import type { TreeChange } from "./TreeChange.ts";
import { TreeEditor, type TreePlace } from "./TreeEditor.ts";
import { UpdateChange } from "./UpdateChange.ts";

export interface DocumentTreeOptions extends NodeRegistryOptions {
  readonly properties?: StoredProperties;
}

export interface KeptCursor {
  /** Where it is now. The text node may be gone; then it still tells where it would be. */
  getPlace(): { readonly id: string; readonly index: number; readonly exists: boolean };
  release(): void;
}

/** A property holder whose values have changed. */
export type PropertyChange = readonly [id: string, before: unknown, now: unknown];

/**
 * A copy of a document that several users change at the same time. It is the same on all replicas that have the same events.
 *
 * Each operation is carried out in the version that its author saw, and returns what takes its effect back. One that can't be done
 * throws before it changes anything. Nodes are named by their ids, and so are the sentinels in front of the children of a node and
 * behind them.
 */
export class DocumentTree {
  readonly registry: NodeRegistry<ReplicaNode>;
  readonly #texts: TextStore;
  readonly #nodes: NodeStore;
  readonly #log: ChangeLog;
  /** What the holders said at the last commit that have changed since. */
  readonly #committed = new Map<PropertyHolder, unknown>();

  constructor(options: DocumentTreeOptions = {}) {
    this.registry = new NodeRegistry(options);
    this.#texts = new TextStore(this.registry);
    this.#nodes = new NodeStore(this.registry, this.#texts, options.properties);
    const journal = new Journal((target, key) => this.#noteWrite(target, key));
    this.#log = new ChangeLog(journal, new TreeEditor(journal, this.#nodes), (node) => this.#nodes.forget(node));
  }

  /** A node that is in the document, or that was. Those of a stored document are known once their parent is. */
  getNode(id: string): ReplicaNode | undefined {
    this.#log.update();
    return this.#nodes.get(id);
  }

  /** Adds a root that is part of the document from the start. */
  addRoot(root: NewNode): ReplicaNode {
    if (this.registry.getNode(root.id)) refuse("Root node already exists", root.id);
    const node = this.#nodes.make(root);
    node.isRoot = true;
    return node;
  }

  /** Gets what the stored document says of a node: its children or its text, and its properties. */
  know(id: string): ReplicaNode {
    const node = this.knowContent(id);
    this.#nodes.knowProperties(node);
    return node;
  }

  knowContent(id: string): ReplicaNode {
    const node = this.#find(id);
    this.#nodes.knowContent(node);
    return node;
  }

  /** Puts a node behind another one, or at the start of a parent whose head is named. One that the document has moves there. */
  insert(opId: string, placeId: string, newNode: NewNode): Control[] {
    const place = this.#findPlace(placeId);
    if (this.getNode(newNode.id)?.deepExists) return this.move(opId, newNode.id, placeId);
    this.#checkNew(newNode);
    return [this.#do(new InsertChange(opId, this.#nodes.make(newNode), place))];
  }

  move(opId: string, id: string, placeId: string): Control[] {
    const node = this.#findChild(id);
    const place = this.#findPlace(placeId);
    for (let above: ReplicaNode | undefined = place.parent; above; above = above.parent) {
      if (above === node) refuse("A node can't be moved into itself", id);
    }
    return place.previous === node ? [] : [this.#do(new MoveChange(opId, node, place))];
  }

  delete(opId: string, id: string): Control[] {
    const node = this.#findChild(id);
    return [this.#do(new DeleteChange(opId, node, this.#joinedWith(node)))];
  }

  insertText(opId: string, id: string, index: number, text: string): Control[] {
    const node = this.#findText(id, index);
    if (typeof text !== "string") refuse("There is no text to insert", id);
    return text ? [this.#texts.insert(node, index, text, opId)] : [];
  }

  deleteText(_opId: string, id: string, index: number, length: number): Control[] {
    if (!isLength(length)) refuse("This is no length of a text", id);
    const node = this.#findText(id, index + length);
    this.#findText(id, index);
    return this.#texts.delete(node, index, length);
  }

  deleteAllText(_opId: string, id: string): Control[] {
    return this.#texts.delete(this.#findText(id, 0), 0, Infinity);
  }

  /** Cuts a text node in two; the new one has the text from the index on. */
  splitText(opId: string, id: string, index: number, newId: string, properties: CutProperties = {}): Control[] {
    const node = this.#findText(id, index);
    this.#checkCut(node, newId, properties);
    const change = new SplitTextChange(opId, this.#nodes.makeHalf(node, newId), properties);
    change.cut = this.#texts.cut(node, index, change);
    return [this.#do(change)];
  }

  /** Cuts the parent of a child in two in front of it. At a tail it makes an empty node behind the one that has the tail. */
  split(opId: string, nextId: string, newId: string, properties: CutProperties = {}): Control[] {
    const { identifier } = this.registry;
    const next = identifier.isTail(nextId) ? undefined : this.#findChild(nextId);
    const parent = next ? next.parent! : this.#findTree(identifier.parentOfHeadOrTail(nextId));
    if (parent.isRoot) refuse("A root can't be split", nextId);
    this.#checkCut(parent, newId, properties);
    this.#nodes.knowContent(parent);
    const previous = next ? next.previousSibling : lastChildOf(parent);
    return [this.#do(new SplitChange(opId, this.#nodes.makeHalf(parent, newId), properties, parent, previous, next))];
  }

  /** Joins a node with the next one. */
  union(opId: string, id: string, nextId?: string): Control[] {
    const node = this.#findChild(id);
    const next = node.nextSibling;
    if (!next) refuse("There is no next node to join", id);
    if (nextId !== undefined && next.id !== nextId) refuse("Another node follows this one", id);
    if (node.isText !== next.isText || node.isTree !== next.isTree || !(node.isText || node.isTree)) {
      refuse("These nodes can't be joined", id);
    }
    for (const half of [node, next]) this.#nodes.knowContent(half);
    return [this.#do(new JoinChange(opId, node, next))];
  }

  update(opId: string, id: string, path: readonly string[], value: unknown, merge = false): Control[] {
    const update: PropertyUpdate = { path, value, merge };
    checkUpdate(update);
    const [node, part] = this.#findHolder(id);
    this.#nodes.knowProperties(node);
    return [this.#do(new UpdateChange(opId, node, part, update, recordsOn(node[part]!.values, path)))];
  }

  propertiesOf(id: string): unknown {
    this.#log.update();
    const [node, part] = this.#findHolder(id, false);
    this.#nodes.knowProperties(node);
    return node[part]!.values;
  }

  /** Nodes and sentinels that say something else than at the last commit. */
  *changedProperties(): IterableIterator<PropertyChange> {
    this.#log.update();
    for (const [holder, before] of this.#committed) {
      if (holder.values !== before) yield [holder.id, before, holder.values];
    }
  }

  /** Works out the tree after events were taken out of effect or put back. Whoever reads it has that done at once. */
  updateDeferred(): Task<void> {
    return this.#log.updateDeferred();
  }

  /** Nodes and texts that may have changed since the last call. */
  takeChanges(): ReturnType<NodeRegistry["changes"]["take"]> {
    this.#log.update();
    for (const { id } of this.#texts.takeChanged()) this.registry.changes.registerText(id);
    return this.registry.changes.take();
  }

  /** The document shows all that the replica has. */
  commit(): void {
    this.takeChanges();
    this.#committed.clear();
  }

  /** Also of a text that is gone. `isWanted` tells by which ops its letters were typed. */
  textOf(id: string, isWanted?: (opId: string) => boolean): string {
    const node = this.getNode(id);
    if (!node?.isText) refuse("This is no text", id);
    this.#nodes.knowContent(node);
    return this.#texts.textOf(node, isWanted);
  }

  /**
   * Holds on to a place in a text, through all that is merged, until it is released. It stays with the character in front of it, or
   * with the one behind.
   */
  keepCursor(id: string, index: number, holdsNext = false): KeptCursor {
    const texts = this.#texts;
    const cursor = texts.keepCursor(this.#findText(id, index), index, holdsNext);
    return {
      getPlace: () => {
        this.#log.update();
        const { node, index } = texts.placeOf(cursor);
        return { id: node.id, index, exists: node.deepExists };
      },
      release: () => texts.releaseCursor(cursor),
    };
  }

  #do(change: TreeChange): Control {
    this.#log.add(change);
    const control = change.increment();
    this.#log.update();
    return control;
  }

  #find(id: string): ReplicaNode {
    const node = this.getNode(id);
    if (!node?.deepExists) refuse("The document has no such node", id);
    return node;
  }

  #findChild(id: string): ReplicaNode {
    const node = this.#find(id);
    if (node.isRoot) refuse("This can't be done to a root", id);
    return node;
  }

  #findTree(id: string): ReplicaNode {
    const node = this.#find(id);
    if (!node.isTree) refuse("This node has no children", id);
    return node;
  }

  #findText(id: string, index: number): ReplicaNode {
    const node = this.#find(id);
    if (!node.isText) refuse("This is no text", id);
    this.#nodes.knowContent(node);
    if (!isLength(index) || this.#texts.excessOf(node, index)) refuse("The text is too short", id);
    return node;
  }

  #findPlace(id: string): TreePlace {
    const { identifier } = this.registry;
    if (!identifier.isHead(id)) {
      const previous = this.#findChild(id);
      return { previous, parent: previous.parent!, next: undefined };
    }
    const parent = this.#findTree(identifier.parentOfHeadOrTail(id));
    this.#nodes.knowContent(parent);
    return { previous: undefined, parent, next: parent.children().next().value };
  }

  #findHolder(id: string, mustExist = true): [node: ReplicaNode, part: "own" | "head" | "tail"] {
    const { identifier } = this.registry;
    const part = identifier.isHead(id) ? "head" : identifier.isTail(id) ? "tail" : "own";
    const nodeId = part === "own" ? id : identifier.parentOfHeadOrTail(id);
    const node = mustExist ? this.#find(nodeId) : this.getNode(nodeId);
    if (!node?.[part]) refuse("The document has no such node", id);
    return [node, part];
  }

  #checkNew({ id, meta, own, head, tail, children = [] }: NewNode): void {
    if (typeof id !== "string" || !id) throw new VError("String node id is required");
    if (this.getNode(id)?.deepExists) refuse("Node already exists", id);
    if (typeof meta !== "object" || meta === null) refuse("The node says nothing of its kind", id);
    for (const value of [own, head, tail]) checkUpdate({ path: [], value });
    for (const child of children) this.#checkNew(child);
  }

  #checkCut(node: ReplicaNode, newId: string, { own, head, tail }: CutProperties): void {
    this.#checkNew({ id: newId, meta: node.meta, own, head, tail });
    this.#nodes.knowProperties(node);
  }

  #joinedWith(node: ReplicaNode): ReplicaNode[] {
    const joined: ReplicaNode[] = [];
    for (let next = node.next; next && !next.exists; next = next.next) if (holderOf(next) === node) joined.push(next);
    return joined;
  }

  #noteWrite(target: object, key: PropertyKey): void {
    const { changes } = this.registry;
    if (target instanceof PropertyHolder) {
      if (!this.#committed.has(target)) this.#committed.set(target, target.values);
    } else if (!(target instanceof ReplicaNode)) {
      // A piece of text has another owner.
      this.#texts.forgetPlace();
    } else if (key === "texts") {
      this.#texts.forgetPlace();
      changes.registerText(target.id);
    } else if (key !== "first" && key !== "last") {
      changes.registerNode(target.id);
    }
  }
}

function lastChildOf({ last }: ReplicaNode): ReplicaNode | undefined {
  return last?.exists ? last : last?.previousSibling;
}

function isLength(value: unknown): value is number {
  return Number.isInteger(value) && (value as number) >= 0;
}

function refuse(message: string, id: string): never {
  throw new VError(message, { additional: { id } });
}
