/** What a document has to look at to follow its replica. */
export interface ChangedIds {
  /** Nodes that may have appeared, moved or disappeared. */
  readonly nodes: ReadonlySet<string>;
  /** Text nodes that may read differently. */
  readonly texts: ReadonlySet<string>;
}

/**
 * Gathers what events may have changed. It names too much rather than too little, as events that are merged take each
 * other back: who uses it compares.
 */
export class ChangeTracker {
  #nodes = new Set<string>();
  #texts = new Set<string>();

  registerNode(id: string): void {
    this.#nodes.add(id);
  }

  /** Also for a text node that text has gone from. */
  registerText(id: string): void {
    this.#texts.add(id);
  }

  /** All since the last call. */
  take(): ChangedIds {
    const changed = { nodes: this.#nodes, texts: this.#texts };
    this.#nodes = new Set();
    this.#texts = new Set();
    return changed;
  }
}
