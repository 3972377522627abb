import type { Journal } from "./Journal.ts";
import type { NodeStore } from "./NodeStore.ts";
import type { PropertyHolder } from "./PropertyHolder.ts";
import { applyUpdate, type PropertyUpdate } from "./properties.ts";
import type { EndProperties, NodeEnd, ReplicaNode } from "./ReplicaNode.ts";
import type { SplitProperties } from "./SplitChange.ts";

/** Returns the properties of a node that was split off from another one with these properties. */
export type AdjustSplitProperties = (properties: unknown, pieceId: string) => unknown;

/** Changes the properties of nodes and of their ends. */
export class PropertyEditor {
  constructor(
    private readonly journal: Journal,
    private readonly nodes: NodeStore,
    private readonly ofPiece: AdjustSplitProperties = (properties) => properties,
    /** The properties of tail sentinels that describe the end of their node. */
    private readonly ofEnds: readonly string[] = [],
  ) {}

  copy(from: ReplicaNode, to: ReplicaNode): void {
    this.nodes.loadProperties(from);
    for (const holder of ["own", "head", "tail"] as const) {
      if (!to[holder] || !from[holder]) continue;
      this.#setProperties(to[holder], this.ofPiece(from[holder].values, to.id));
    }
  }

  update(node: ReplicaNode, part: "own" | "head" | "tail", update: PropertyUpdate): void {
    const holder = node[part];
    if (holder) this.#setProperties(holder, applyUpdate(this.of(node, part), update));
  }

  /** Like `update`, for a piece of the node for which the update was made. */
  updatePiece(piece: ReplicaNode, part: "own" | "head" | "tail", update: PropertyUpdate): void {
    this.update(piece, part, update);
    const holder = piece[part];
    if (holder) this.#setProperties(holder, this.ofPiece(holder.values, piece.id));
  }

  endOf(node: ReplicaNode): NodeEnd {
    const values = this.of(node, "tail") as EndProperties | undefined;
    const marks = Object.fromEntries(this.ofEnds.map((key) => [key, values?.[key]]));
    return { name: node.end, marks };
  }

  /** Replaces the end of a node by that of another node. */
  setEnd(node: ReplicaNode, { name, marks }: NodeEnd): void {
    const { journal } = this;
    journal.write(node, "end", name);
    const current = this.endOf(node).marks;
    const others = Object.keys(marks).filter((key) => marks[key] !== current[key]);
    const value = Object.fromEntries(others.map((key) => [key, marks[key]]));
    if (others.length) this.update(node, "tail", { path: [], value });
  }

  of(node: ReplicaNode, part: "own" | "head" | "tail"): unknown {
    this.nodes.loadProperties(node);
    return node[part]?.values;
  }

  /** Replaces the properties of a node and its sentinels. */
  replace(node: ReplicaNode, properties: SplitProperties): void {
    for (const part of ["own", "head", "tail"] as const) {
      const holder = node[part];
      if (holder && properties[part] !== undefined) this.#setProperties(holder, properties[part]);
    }
  }

  #setProperties(holder: PropertyHolder, values: unknown): void {
    this.journal.write(holder, "values", values);
  }
}
