import { measured, service } from "@zorvy/signals";
import { CounterIdFactory } from "../events/CounterIdFactory.ts";
import { EgModelNode, type EgSnapshot } from "./EgModelNode.ts";
import type { EgTreeNode } from "./EgTreeNode.ts";

/** Finds the nodes of all trees by id. */
export class EgTreeNodeStore {
  /** The first root that was set. */
  root: EgTreeNode | undefined;
  readonly store = new Map<string, EgTreeNode>();
  readonly roots = new Set<EgTreeNode>();
  /** The prefix for the ids of new nodes. */
  uid = "";
  readonly getNextId = new CounterIdFactory().factory(() => this.uid);

  get(id: string): EgTreeNode | undefined {
    return this.store.get(id);
  }

  has(id: string): boolean {
    return this.store.has(id);
  }

  add(node: EgTreeNode): void {
    this.store.set(node._id, node);
  }

  remove(id: string): void {
    this.store.delete(id);
  }

  /** Whether a node is part of a tree. New and removed nodes aren't. */
  hasInModel(id: string): boolean {
    const root = this.get(id)?.root;
    return root !== undefined && this.roots.has(root as EgTreeNode);
  }

  @measured("create")
  create(snapshot: EgSnapshot): EgTreeNode {
    return EgModelNode.from(snapshot) as EgTreeNode;
  }

  setRoot(node: EgTreeNode): void {
    this.roots.add(node);
    this.root ??= node;
  }

  destroy(): void {
    this.store.clear();
    this.roots.clear();
    this.root = undefined;
  }
}

export const egTreeNodeStore = service(EgTreeNodeStore);
