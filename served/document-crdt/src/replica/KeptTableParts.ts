import { type NodeRef, REMOVED, type TreeInstruction, TreeOp, undeletionsAround } from "@zorvy/document-editor/editing";
import type { DocumentTree } from "@zorvy/egwalker";
import { lookNow, modelNodeRegistry, type Snapshot } from "@zorvy/zizove";

/**
 * Sees to it that a row, a column or a table stays for the words that somebody has written there while another user deleted it as a
 * tracked change. All pages that have the same events come to the same.
 */
export class KeptTableParts {
  /**
   * What users have deleted in that way, and when it was last looked at. What a file marks as deleted isn't among it: other programs may
   * leave the words in it unmarked.
   */
  readonly #deleted = new Map<NodeRef, number>();

  constructor(private readonly tree: DocumentTree) {}

  /** Has to be told of each instruction. */
  note([op, id, path, value]: TreeInstruction): void {
    if (op === TreeOp.Insert) this.#noteNew(path as Snapshot);
    if (op !== TreeOp.Update || path[0] !== "del" || value === REMOVED) return;
    if (this.tree.getNode(id)?.isTree) this.#deleted.set(id, 0);
  }

  /** A new row has cells in the deleted columns. */
  #noteNew({ _id, del, children }: Snapshot): void {
    if (!children) return;
    if (del) this.#deleted.set(_id, 0);
    for (const child of children) this.#noteNew(child);
  }

  /** Returns what marks them anew. */
  findMisfits(): TreeInstruction[] {
    const marks = new Map<NodeRef, Snapshot | undefined>();
    for (const [id, seen] of this.#deleted) {
      const part = modelNodeRegistry.get(id);
      if (!part?.hasRoot || !part.del || part.changedAt <= seen) continue;
      this.#deleted.set(id, lookNow());
      for (const [{ _id }, del] of undeletionsAround(part)) marks.set(_id, del);
    }
    return Array.from(marks, ([id, del]) => [TreeOp.Update, id, ["del"], del ?? REMOVED]);
  }
}
