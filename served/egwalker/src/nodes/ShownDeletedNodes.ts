import { KeepNodeChange } from "./KeepNodeChange.ts";
import type { ReplicaNode } from "./ReplicaNode.ts";
import { TextSpan } from "./TextSpan.ts";

/**
 * Tracks the deleted nodes that are still shown, because they have content or because their parent needs a child, and
 * the changes that keep them.
 */
export class ShownDeletedNodes {
  /** Nodes and characters that have changed since the last event. */
  readonly #touched = new Set<ReplicaNode | TextSpan>();
  /** The changes that keep deleted nodes and can still be undone. */
  #keeps: KeepNodeChange[] = [];

  constructor(private readonly ownerOf: (letters: TextSpan) => ReplicaNode | undefined) {}

  touch(changed: ReplicaNode | TextSpan): void {
    this.#touched.add(changed);
  }

  /**
   * Creates changes that keep the deleted nodes that are still shown, among those touched since the last call. Returns
   * them as `made`, and the earlier ones that still exist as `known`.
   */
  keep(opId: string): { known: KeepNodeChange[]; made: KeepNodeChange[] } {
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
      // The content of a deleted node is hidden until the node is restored.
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
    const made = Array.from(shown, (node) => new KeepNodeChange(opId, node));
    this.#keeps.push(...made);
    return { known, made };
  }
}
