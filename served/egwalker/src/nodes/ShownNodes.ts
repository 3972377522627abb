import { KeepChange } from "./KeepChange.ts";
import type { ReplicaNode } from "./ReplicaNode.ts";
import { TextSpan } from "./TextSpan.ts";

/**
 * Knows the deleted nodes that still show, as there is something in them or nothing else beside them, and what lets
 * them stay.
 */
export class ShownNodes {
  /** Nodes and letters that have changed since the last event. */
  readonly #touched = new Set<ReplicaNode | TextSpan>();
  /** What lets deleted nodes stay, and may still be undone. */
  #keeps: KeepChange[] = [];

  constructor(private readonly ownerOf: (letters: TextSpan) => ReplicaNode | undefined) {}

  touch(changed: ReplicaNode | TextSpan): void {
    this.#touched.add(changed);
  }

  /**
   * Returns what lets nodes stay already, and what has to be done for an event so that all others stay that still show.
   */
  keep(opId: string): { known: KeepChange[]; made: KeepChange[] } {
    const shown = new Set<ReplicaNode>();
    const showsDeleted = (node: ReplicaNode) => (!node.isKept || node.isLent) && node.exists;
    const addIn = (holder: ReplicaNode) => {
      for (const child of holder.children()) {
        if (showsDeleted(child)) shown.add(child);
        addIn(child);
      }
    };
    for (const touched of this.#touched) {
      const above: ReplicaNode[] = [];
      let node = touched instanceof TextSpan ? this.ownerOf(touched) : touched;
      for (; node; node = node.parent) above.push(node);
      // What is gone shows nothing of what is left in it, and all of that once it's back.
      for (const holder of above.reverse()) {
        if (!holder.exists) break;
        if (showsDeleted(holder) && !shown.has(holder)) {
          shown.add(holder);
          addIn(holder);
        }
        const last = holder.lastChild;
        if (last) shown.add(last);
      }
    }
    this.#touched.clear();
    this.#keeps = this.#keeps.filter(({ log }) => log);
    const known = this.#keeps.filter(({ exists }) => exists);
    const made = Array.from(shown, (node) => new KeepChange(opId, node));
    this.#keeps.push(...made);
    return { known, made };
  }
}
