import type { ChangedIds } from "../registry/ChangeTracker.ts";
import type { NodeRegistry } from "../registry/NodeRegistry.ts";
import type { NodeStore } from "./NodeStore.ts";
import { PropertyHolder } from "./PropertyHolder.ts";
import { ReplicaNode } from "./ReplicaNode.ts";
import type { TextStore } from "./TextStore.ts";

/** The properties of a node or sentinel before and after a change. `before` is `undefined` if it isn't known. */
export type PropertyChange = readonly [id: string, before: unknown, now: unknown];

/**
 * Tracks which nodes, texts and properties of a tree may have changed since the document was last updated from it.
 */
export class ChangedParts {
  /** The properties at the last commit of all holders that have changed since. */
  readonly #committed = new Map<PropertyHolder, unknown>();
  /**
   * Ids that several concurrently created nodes share. Another one of these nodes may have the id since the last
   * commit.
   */
  readonly #renamed = new Set<string>();
  /** The nodes that are only shown because their parent has no other child. */
  readonly #last = new Set<string>();
  /** The parents from which children have been removed. */
  readonly #left = new Set<ReplicaNode>();

  constructor(
    private readonly registry: NodeRegistry<ReplicaNode>,
    private readonly nodes: NodeStore,
    private readonly texts: TextStore,
  ) {}

  /** Must be called for each field that a change writes. */
  note(target: object, key: PropertyKey): void {
    const { changes } = this.registry;
    if (target instanceof PropertyHolder) {
      if (!this.#committed.has(target)) this.#committed.set(target, target.values);
    } else if (target instanceof ReplicaNode) {
      if (key === "isNameless") this.#renamed.add(target.id);
      // The previous parent may no longer be shown.
      if (key === "parent" && target.parent) this.#left.add(target.parent);
      if (key === "texts") changes.registerText(target.id);
      else if (key !== "first" && key !== "last") changes.registerNode(target.id);
    }
  }

  /** The nodes and sentinels whose properties have changed since the last commit. */
  *properties(): IterableIterator<PropertyChange> {
    for (const [holder, before] of this.#committed) {
      const node = this.nodes.get(this.registry.identifier.parentOfHeadOrTail(holder.id));
      if (holder.values !== before && holdersOf(node).includes(holder)) yield [holder.id, before, holder.values];
    }
    for (const id of this.#renamed) {
      const node = this.nodes.get(id);
      if (node?.deepExists) yield* this.#propertiesIn(node);
    }
  }

  *#propertiesIn(node: ReplicaNode): IterableIterator<PropertyChange> {
    this.nodes.loadProperties(node);
    for (const holder of holdersOf(node)) yield [holder.id, undefined, holder.values];
    for (const child of node.children()) yield* this.#propertiesIn(child);
  }

  /** The ids of nodes and texts that may have changed since the last call. */
  take(): ChangedIds {
    for (const { id } of this.texts.takeChanged()) this.registry.changes.registerText(id);
    const changes = this.registry.changes.take();
    const nodes = new Set([...changes.nodes, ...this.#last]);
    this.#last.clear();
    // A deleted node is shown while it has content or while its parent has no other child.
    const changed = Array.from([...nodes, ...changes.texts], (id) => this.nodes.get(id));
    const left = [...this.#left];
    this.#left.clear();
    for (const start of new Set([...changed, ...left])) {
      for (let node = start; node; node = node.parent) {
        if (!node.isKept) nodes.add(node.id);
        const last = node.lastChild;
        if (!last) continue;
        nodes.add(last.id);
        this.#last.add(last.id);
      }
    }
    return { ...changes, nodes };
  }

  /** Must be called when the document matches the tree. */
  commit(): void {
    this.take();
    this.#committed.clear();
    this.#renamed.clear();
  }
}

function holdersOf(node: ReplicaNode | undefined): PropertyHolder[] {
  return node ? [node.own, node.head, node.tail].filter((holder) => holder !== undefined) : [];
}
