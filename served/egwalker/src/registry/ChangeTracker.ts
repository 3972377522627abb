/** The ids of nodes and texts that a document has to compare with its replica. */
export interface ChangedIds {
  /** Nodes that may have appeared, moved or disappeared. */
  readonly nodes: ReadonlySet<string>;
  /** Text nodes whose text may have changed. */
  readonly texts: ReadonlySet<string>;
}

/**
 * Collects the nodes that events may have changed. Includes some unchanged ones, because merging retreats and advances
 * events: callers have to compare.
 */
export class ChangeTracker {
  #nodes = new Set<string>();
  #texts = new Set<string>();

  registerNode(id: string): void {
    this.#nodes.add(id);
  }

  /** Must also be called for a text node that has lost text. */
  registerText(id: string): void {
    this.#texts.add(id);
  }

  /** Returns the changes since the last call. */
  take(): ChangedIds {
    const changed = { nodes: this.#nodes, texts: this.#texts };
    this.#nodes = new Set();
    this.#texts = new Set();
    return changed;
  }
}
