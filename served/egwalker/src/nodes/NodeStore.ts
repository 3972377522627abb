import type { NodeMeta, NodeRegistry } from "../registry/NodeRegistry.ts";
import type { CutProperties } from "./CutChange.ts";
import { PropertyHolder } from "./PropertyHolder.ts";
import { type ContentSource, isPlacedDeep, ReplicaNode, shownNamesakeOf } from "./ReplicaNode.ts";
import type { TextStore } from "./TextStore.ts";

/** A new node with all that is in it. */
export interface NewNode extends CutProperties {
  readonly id: string;
  readonly meta: NodeMeta;
  readonly children?: readonly NewNode[];
}

/** What a document says of the properties of its nodes and sentinels, when an event first needs them. */
export interface StoredProperties {
  getProperties(id: string): unknown;
}

/**
 * Makes the nodes of a replica, gets what the stored document says of them once it is needed, and forgets those that
 * are gone.
 */
export class NodeStore implements ContentSource {
  constructor(
    private readonly registry: NodeRegistry<ReplicaNode>,
    readonly texts: TextStore,
    private readonly stored: StoredProperties | undefined,
  ) {}

  /** Of several nodes with that id the one that is shown, or else the latest. */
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

  /** A node for what will be cut off from another one. */
  makeHalf({ meta }: ReplicaNode, id: string): ReplicaNode {
    const node = this.#register(id, meta.isText ? { ...meta, text: "" } : meta);
    node.hasChildren = true;
    return node;
  }

  /**
   * Gets all that is in a node, and returns its texts and leaves, the nodes that hold only these, and those that go
   * alone.
   */
  contentOf(node: ReplicaNode): ReplicaNode[] {
    this.knowContent(node);
    if (!node.isTree) return [node];
    const children = [...node.children()];
    const content = children.flatMap((child) => this.contentOf(child));
    return children.some(({ isTree }) => isTree) && !node.meta.goesAlone ? content : [node, ...content];
  }

  /**
   * The nodes that others have made at the same time as this one, with its id. One of them is there when the making of
   * this one is undone.
   */
  madeAlike(node: ReplicaNode): ReplicaNode[] {
    const alike: ReplicaNode[] = [];
    for (let other = this.latest(node.id); other; other = other.namesake) {
      if (other !== node && !isPlacedDeep(other) && isMade(other)) alike.push(other);
    }
    return alike;
  }

  hasLetters(node: ReplicaNode): boolean {
    return node.texts ? this.texts.hasLetters(node) : Boolean(node.meta.text);
  }

  /** Gets the children of a node, or its text. */
  knowContent(node: ReplicaNode): void {
    if (node.isText) {
      if (!node.texts) this.texts.load(node);
    } else if (!node.hasChildren && node.isTree) {
      const { model } = this.registry;
      const children = model?.children(node.id).map((id) => this.#register(id, model.getMeta(id)));
      this.#addChildren(node, children ?? []);
    }
  }

  /** The children of a node that is to be made: those that it names itself, or else those of the stored document. */
  newChildrenOf({ id, children }: NewNode): readonly NewNode[] {
    const { model } = this.registry;
    return children ?? model?.children(id).map((child) => ({ id: child, meta: model.getMeta(child) })) ?? [];
  }

  newPropertiesOf({ id, own, head, tail }: NewNode): CutProperties {
    const { identifier } = this.registry;
    const stored = (holder: string) => this.stored?.getProperties(holder) ?? {};
    return {
      own: own ?? stored(id),
      head: head ?? stored(identifier.head(id)),
      tail: tail ?? stored(identifier.tail(id)),
    };
  }

  knowProperties(node: ReplicaNode): void {
    for (const holder of [node.own, node.head, node.tail]) {
      if (holder && holder.values === undefined) holder.values = this.stored?.getProperties(holder.id) ?? {};
    }
  }

  /** No event can bring the node back, or what is in it. */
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

/** Whether the change that has put a node into the document, or what it is in, is in effect. */
function isMade(node: ReplicaNode): boolean {
  let made: ReplicaNode | undefined = node;
  while (made && !made.insertedBy) made = made.parent;
  return made?.insertedBy?.exists === true;
}
