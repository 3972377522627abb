import { ObservableSkipMap } from "@zorvy/signals";
import type { BasedNode } from "./BasedNode.ts";
import { type Collection, collection } from "./Collection.ts";
import { createNodeFromData } from "./fields.ts";
import type { ModelNode, NodeClass } from "./ModelNode.ts";

/** Nodes that belong to an owner, by a key that is one of their members: lists by number, relationships by id. */
export class OwnedNodes<Key extends string | number, Node extends BasedNode> extends ObservableSkipMap<Key, Node> {
  readonly #owner: ModelNode;
  readonly #keyOf: (node: Node) => Key | undefined;

  /** The nodes as snapshots read and write them, with strings as keys. */
  readonly collection: Collection<string, Node>;

  constructor(owner: ModelNode, classOf: () => NodeClass<Node>, keyOf: (node: Node) => Key | undefined) {
    super();
    this.#owner = owner;
    this.#keyOf = keyOf;
    this.collection = collection<string, Node>({
      get: (key) => this.find(key),
      has: (key) => this.find(key) !== undefined,
      entries: () => this.entries() as Iterable<readonly [any, Node]>,
      set: (_, node) => this.add(createNodeFromData(node, classOf()) as Node),
      remove: (key) => this.remove(key),
      classOf,
    });
  }

  /** Adds a node, replacing the one with the same key. Returns false if the node has no key. */
  add(node: Node): boolean {
    const key = this.#keyOf(node);
    if (key === undefined) return false;
    const previous = this.get(key);
    this.set(key, node.setBase(this.#owner));
    if (previous !== node) previous?.destroy();
    return true;
  }

  /** Removes a node and destroys it. */
  remove(key: Key | string | undefined): void {
    const node = this.find(key);
    if (!node) return;
    this.delete(this.#keyOf(node)!);
    node.destroy();
    this.#owner.markChanged();
  }

  /** Returns the node with this key. A number may be given as a string. */
  find(key: Key | string | undefined): Node | undefined {
    if (key === undefined) return undefined;
    return this.get(key as Key) ?? this.get(Number(key) as Key);
  }
}
