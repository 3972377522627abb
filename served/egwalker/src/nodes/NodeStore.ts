import type { NodeMeta, NodeRegistry } from "../registry/NodeRegistry.ts";
import { PropertyHolder } from "./PropertyHolder.ts";
import { type ContentSource, isPlacedInTree, ReplicaNode, shownNamesakeOf } from "./ReplicaNode.ts";
import type { SplitProperties } from "./SplitChange.ts";
import type { TextStore } from "./TextStore.ts";

/** A new node with all its content. */
export interface NewNode extends SplitProperties {
  readonly id: string;
  readonly meta: NodeMeta;
  readonly children?: readonly NewNode[];
}

/** The properties of nodes and sentinels in the stored document, which are read when an event first needs them. */
export interface StoredProperties {
  getProperties(id: string): unknown;
}

/**
 * Creates the nodes of a replica, loads their content from the stored document on demand, and forgets permanently
 * deleted nodes.
 */
export class NodeStore implements ContentSource {
  constructor(
    private readonly registry: NodeRegistry<ReplicaNode>,
    readonly texts: TextStore,
    private readonly stored: StoredProperties | undefined,
  ) {}

  /** If several nodes have this id, returns the visible one, or else the latest. */
  get(id: string): ReplicaNode | undefined {
    const latest = this.registry.getNode(id);
    return latest?.namesake ? (shownNamesakeOf(latest) ?? latest) : latest;
  }

  latest(id: string): ReplicaNode | undefined {
    return this.registry.getNode(id);
  }

  make({ id, meta, own, head, tail, children }: NewNode): ReplicaNode {
    const node = this.#register(id, meta);
    if (own !== undefined) node.own.values = own;
    if (node.head && head !== undefined) node.head.values = head;
    if (node.tail && tail !== undefined) node.tail.values = tail;
    if (node.isText) this.texts.load(node);
    const inside = children?.map((child) => this.make(child));
    if (inside) this.#addChildren(node, inside);
    return node;
  }

  /** Creates the node for the second half of a split. */
  makeHalf({ meta }: ReplicaNode, id: string): ReplicaNode {
    const node = this.#register(id, meta.isText ? { ...meta, text: "" } : meta);
    node.hasChildren = true;
    return node;
  }

  /**
   * Loads everything in a node. Returns its texts and leaves, the nodes that contain only these, and nodes with
   * `goesAlone`.
   */
  contentOf(node: ReplicaNode): ReplicaNode[] {
    this.loadContent(node);
    if (!node.isTree) return [node];
    const children = [...node.children()];
    const content = children.flatMap((child) => this.contentOf(child));
    return children.some(({ isTree }) => isTree) && !node.meta.goesAlone ? content : [node, ...content];
  }

  /**
   * The nodes with the same id that other users have created concurrently. One of them remains if the creation of this
   * node is undone.
   */
  concurrentNamesakesOf(node: ReplicaNode): ReplicaNode[] {
    const alike: ReplicaNode[] = [];
    for (let other = this.latest(node.id); other; other = other.namesake) {
      if (other !== node && !isPlacedInTree(other) && isMade(other)) alike.push(other);
    }
    return alike;
  }

  hasLetters(node: ReplicaNode): boolean {
    return node.texts ? this.texts.hasLetters(node) : Boolean(node.meta.text);
  }

  /** Loads the children or the text of a node. */
  loadContent(node: ReplicaNode): void {
    if (node.isText) {
      if (!node.texts) this.texts.load(node);
    } else if (!node.hasChildren && node.isTree) {
      const { model } = this.registry;
      const children = model?.children(node.id).map((id) => this.#register(id, model.getMeta(id)));
      this.#addChildren(node, children ?? []);
    }
  }

  /** The children of a node to be created: its own `children`, or else those in the stored document. */
  newChildrenOf({ id, children }: NewNode): readonly NewNode[] {
    const { model } = this.registry;
    return children ?? model?.children(id).map((child) => ({ id: child, meta: model.getMeta(child) })) ?? [];
  }

  newPropertiesOf({ id, own, head, tail }: NewNode): SplitProperties {
    const { identifier } = this.registry;
    const stored = (holder: string) => this.stored?.getProperties(holder) ?? {};
    return {
      own: own ?? stored(id),
      head: head ?? stored(identifier.head(id)),
      tail: tail ?? stored(identifier.tail(id)),
    };
  }

  loadProperties(node: ReplicaNode): void {
    for (const holder of [node.own, node.head, node.tail]) {
      if (holder && holder.values === undefined) holder.values = this.stored?.getProperties(holder.id) ?? {};
    }
  }

  /** Forgets a node and its content, which no event can restore. */
  forget(gone: ReplicaNode): void {
    for (const nodes = [gone]; nodes.length; ) {
      const node = nodes.pop()!;
      for (let child = node.first; child; child = child.next) nodes.push(child);
      this.texts.forget(node);
      this.#forgetName(node);
    }
  }

  #register(id: string, meta: NodeMeta): ReplicaNode {
    const { identifier } = this.registry;
    const isTree = !meta.isText && !meta.isLeaf;
    const [head, tail] = isTree ? [identifier.head(id), identifier.tail(id)].map((end) => new PropertyHolder(end)) : [];
    const node = new ReplicaNode(id, meta, new PropertyHolder(id), head, tail, this);
    node.namesake = this.registry.getNode(id);
    this.registry.registerNode(node);
    return node;
  }

  #addChildren(node: ReplicaNode, children: readonly ReplicaNode[]): void {
    node.hasChildren = true;
    for (const child of children) {
      child.parent = node;
      child.previous = node.last;
      if (node.last) node.last.next = child;
      else node.first = child;
      node.last = child;
    }
  }

  #forgetName(node: ReplicaNode): void {
    const { registry } = this;
    let other = registry.getNode(node.id);
    if (other !== node) {
      while (other && other.namesake !== node) other = other.namesake;
      if (other) other.namesake = node.namesake;
    } else if (node.namesake) registry.registerNode(node.namesake);
    else registry.forgetNode(node);
  }
}

/** Whether the change that inserted a node, or an ancestor of it, is in effect. */
function isMade(node: ReplicaNode): boolean {
  let made: ReplicaNode | undefined = node;
  while (made && !made.insertedBy) made = made.parent;
  return made?.insertedBy?.exists === true;
}
