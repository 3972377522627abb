import { idGenerator, service } from "@zorvy/signals";
import type { ModelTreeNode } from "./ModelTreeNode.ts";
import { findNodeType } from "./nodeTypes.ts";
import type { Snapshot } from "./SnapshotOptions.ts";

/** Finds every tree node by its id, and generates new ids. */
export class ModelNodeRegistry {
  readonly #nodes = new Map<string, ModelTreeNode>();
  readonly #reserved = new Set<string>();
  readonly #extraKnown = new Set<string>();
  #generateId: (kind: string) => string = () => idGenerator.next();

  getNextId(kind = ""): string {
    let id: string;
    do id = this.#generateId(kind);
    while (this.#nodes.has(id) || this.#reserved.has(id));
    return id;
  }

  /** Runs `work`. All nodes created by it get their ids from `draw`, which receives the type name of the node. */
  withIdsFrom<Result>(draw: (kind: string) => string, work: () => Result): Result {
    const usual = this.#generateId;
    this.#generateId = draw;
    try {
      return work();
    } finally {
      this.#generateId = usual;
    }
  }

  /** Returns an id for a node that is created later. */
  reserveNextId(): string {
    const id = this.getNextId();
    this.#reserved.add(id);
    return id;
  }

  releaseReservedId(id: string): void {
    this.#reserved.delete(id);
  }

  hasReservedId(id: string): boolean {
    return this.#reserved.has(id);
  }

  /**
   * Returns the node with this id. The sentinels of a node's children are found by ids derived from the id of the node.
   */
  get(id: string): ModelTreeNode | undefined {
    if (id[5] !== "/") return this.#nodes.get(id);
    const container = this.#nodes.get(idGenerator.parentOfHeadOrTail(id));
    return idGenerator.isHead(id) ? container?.head : container?.tail;
  }

  has(id: string): boolean {
    return this.get(id) !== undefined;
  }

  /** Whether the node is part of a document, or was created with `extraKnown` to be inserted into one. */
  hasInModel(id: string): boolean {
    const node = this.get(id);
    if (!node) return false;
    return this.#extraKnown.has(node.isSentinel ? node.parent!._id : id) || node.hasRoot;
  }

  /** Creates a node from a snapshot. With `extraKnown`, `hasInModel` is true for it even before it is inserted. */
  create(snapshot: Snapshot, extraKnown = false): ModelTreeNode {
    const node: ModelTreeNode = findNodeType(snapshot._typeName).from(snapshot);
    if (extraKnown) this.#extraKnown.add(node._id);
    return node;
  }

  add(id: string, node: ModelTreeNode): void {
    this.#nodes.set(id, node);
  }

  /** Removes the id, unless another node uses it now. */
  remove(id: string, node: ModelTreeNode): void {
    if (this.#nodes.get(id) !== node) return;
    this.#nodes.delete(id);
    this.#extraKnown.delete(id);
  }
}

export const modelNodeRegistry = service(ModelNodeRegistry);
