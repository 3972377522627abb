import type { ChangedIds } from "../registry/ChangeTracker.ts";
import type { NodeRegistry } from "../registry/NodeRegistry.ts";
import type { NodeStore } from "./NodeStore.ts";
import { PropertyHolder } from "./PropertyHolder.ts";
import { ReplicaNode } from "./ReplicaNode.ts";
import type { TextStore } from "./TextStore.ts";

/** A property holder whose values have changed. Where what it said before isn't known, there is nothing. */
export type PropertyChange = readonly [id: string, before: unknown, now: unknown];

/** Knows which nodes, texts and properties of a tree may have changed since the document around it last followed. */
export class ChangedParts {
  /** What the holders said at the last commit that have changed since. */
  readonly #committed = new Map<PropertyHolder, unknown>();
  /**
   * The ids of nodes that several users have made at the same time: since the last commit, another one may have it,
   * with all that is in that.
   */
  readonly #renamed = new Set<string>();
  /** The nodes that only show because nothing else is left beside them. */
  readonly #last = new Set<string>();
  /** Those that children have left. */
  readonly #left = new Set<ReplicaNode>();

  constructor(
    private readonly registry: NodeRegistry<ReplicaNode>,
    private readonly nodes: NodeStore,
    private readonly texts: TextStore,
  ) {}

  /** Has to be told of each field that a change writes. */
  note(target: object, key: PropertyKey): void {
    const { changes } = this.registry;
    if (target instanceof PropertyHolder) {
      if (!this.#committed.has(target)) this.#committed.set(target, target.values);
    } else if (target instanceof ReplicaNode) {
      if (key === "isNameless") this.#renamed.add(target.id);
      // What it leaves may no longer show.
      if (key === "parent" && target.parent) this.#left.add(target.parent);
      if (key === "texts") changes.registerText(target.id);
      else if (key !== "first" && key !== "last") changes.registerNode(target.id);
    }
  }

  /** Nodes and sentinels that say something else than at the last commit. */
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
    this.nodes.knowProperties(node);
    for (const holder of holdersOf(node)) yield [holder.id, undefined, holder.values];
    for (const child of node.children()) yield* this.#propertiesIn(child);
  }

  /** Nodes and texts that may have changed since the last call. */
  take(): ChangedIds {
    for (const { id } of this.texts.takeChanged()) this.registry.changes.registerText(id);
    const changes = this.registry.changes.take();
    const nodes = new Set([...changes.nodes, ...this.#last]);
    this.#last.clear();
    // A node that was deleted shows as long as there is something in it, or nothing else beside it.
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

  /** The document shows all that the tree has. */
  commit(): void {
    this.take();
    this.#committed.clear();
    this.#renamed.clear();
  }
}

function holdersOf(node: ReplicaNode | undefined): PropertyHolder[] {
  return node ? [node.own, node.head, node.tail].filter((holder) => holder !== undefined) : [];
}
