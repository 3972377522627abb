/*
 * Keeps a tree of nodes together with an index by id, and changes both only through the steps
 * given to `carryOut`. The constructor builds the tree from a snapshot, and the read methods serve
 * a replica that is based on it. An id may also denote the head or tail of a node, which is
 * resolved to that node before the lookup.
 */
import { IdGenerator, VError } from "@zorvy/utils";
import { type Op, OpKind } from "../events/EditEvent.ts";
import type { StoredProperties } from "../nodes/NodeStore.ts";
import type { NodeMeta, StoredModel } from "../registry/NodeRegistry.ts";
import { metaOf, type NodeSnapshot, type NodeType, type Properties, SmallNode } from "./SmallNode.ts";

const ids = new IdGenerator();

/**
 * A simple tree with text, used to test and measure the core. It is updated by the changes that a replica reports, and
 * a replica can be based on it.
 */
export class SmallDocument implements StoredModel, StoredProperties {
  readonly root: SmallNode;
  /**
   * Has exactly the nodes of the tree: `#add` registers a node and `#delete` unregisters a whole
   * subtree.
   */
  readonly #nodes = new Map<string, SmallNode>();

  constructor(snapshot: NodeSnapshot) {
    this.root = this.#build(snapshot);
  }

  has(id: string): boolean {
    return this.#nodes.has(id);
  }

  getNode(id: string): SmallNode {
    const node = this.#nodes.get(id);
    if (!node) throw new VError("The document has no such node", { additional: { id } });
    return node;
  }

  /** Empty for a node that a replica has created and that isn't in the document yet. */
  children(id: string): string[] {
    return this.#nodes.get(id)?.children.map((child) => child.id) ?? [];
  }

  /**
   * Throws for an unknown id, unlike `children` and `getProperties`, which return an empty result.
   */
  getMeta(id: string): NodeMeta {
    const { type, text } = this.getNode(id);
    return { ...metaOf(type), text };
  }

  /**
   * Head, tail and the node itself have separate properties, and the form of the id selects which
   * are returned.
   */
  getProperties(id: string): Properties {
    const node = this.#nodes.get(ids.parentOfHeadOrTail(id));
    return (ids.isHead(id) ? node?.headProperties : ids.isTail(id) ? node?.tailProperties : node?.properties) ?? {};
  }

  /**
   * The order of the steps counts, because one may refer to a node that an earlier one has
   * inserted.
   */
  carryOut(steps: Iterable<Op>): void {
    for (const step of steps) this.#carryOut(step);
  }

  #carryOut([kind, id, ...values]: Op): void {
    switch (kind) {
      case OpKind.Insert: {
        const [previous, { type }] = values as [string, { type: NodeType }];
        this.#place(this.#add(type, id as string), previous);
        break;
      }
      case OpKind.Move:
        this.#place(this.getNode(id as string), values[0] as string);
        break;
      case OpKind.Delete:
        this.#delete(this.getNode(id as string));
        break;
      case OpKind.SetText:
        this.getNode(id as string).text = values[0] as string;
        break;
      case OpKind.Update:
        this.#update(id as string, values[0] as Properties);
        break;
      default:
        throw new VError("Unknown step", { additional: { kind } });
    }
  }

  /**
   * The position is given by what precedes it. The head of a node means that nothing does, so the
   * node goes into that parent without a previous sibling. Otherwise it goes behind the given
   * node, which must have a parent and therefore can't be the root.
   */
  #place(node: SmallNode, previousId: string): void {
    const previous = this.getNode(ids.parentOfHeadOrTail(previousId));
    if (ids.isHead(previousId)) previous.place(node, undefined);
    else previous.parent!.place(node, previous);
  }

  #delete(node: SmallNode): void {
    node.leave();
    const gone = [node];
    // Descendants must be unregistered too, or inserting one of their ids again would throw in
    // `#add`. Deleting a paragraph with one text node removes two entries.
    for (let next = gone.pop(); next; next = gone.pop()) {
      this.#nodes.delete(next.id);
      gone.push(...next.children);
    }
  }

  #update(id: string, properties: Properties): void {
    const node = this.getNode(ids.parentOfHeadOrTail(id));
    // The given object replaces the former one, so a property that it lacks is gone.
    if (ids.isHead(id)) node.headProperties = properties;
    else if (ids.isTail(id)) node.tailProperties = properties;
    else node.properties = properties;
  }

  /**
   * Only registers the node. The caller has to place it, except for the root.
   */
  #add(type: NodeType, id: string): SmallNode {
    if (this.has(id)) throw new VError("The document has this node already", { additional: { id } });
    const node = new SmallNode(type, id);
    this.#nodes.set(id, node);
    return node;
  }

  #build({ _tp, _id, _txt, _c = [], _p, _h, _t }: NodeSnapshot): SmallNode {
    const node = this.#add(_tp, _id);
    if (_txt) node.text = _txt;
    if (_p) node.properties = _p;
    if (_h) node.headProperties = _h;
    if (_t) node.tailProperties = _t;
    // Each child goes behind the last one so far, which keeps the order of the snapshot. For the
    // first child, `at(-1)` is undefined.
    for (const child of _c) node.place(this.#build(child), node.children.at(-1));
    return node;
  }
}
