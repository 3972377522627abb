import {
  deletionOf,
  isStep,
  type NodeRef,
  type TreeInstruction,
  TreeOp,
  toData,
  withRevisionsOf,
} from "@zorvy/document-editor/editing";
import { type DocumentTree, eventOf } from "@zorvy/egwalker";
import { idGenerator } from "@zorvy/signals";
import { type ModelTreeNode, modelNodeRegistry, ParagraphIdentity } from "@zorvy/zizove";
import { TableColumns } from "./TableColumns.ts";

/**
 * Sees to it that what a field shows goes with it, also when one user has brought it up to date while another one deleted it. All pages that
 * have the same events come to the same.
 */
export class FieldResults {
  /** By what updates have written: the field. What somebody has typed into is that user's own. */
  readonly #fields = new Map<NodeRef, NodeRef>();
  /** The field of which the next instruction writes the result. */
  #updated: NodeRef | undefined;
  /** By events: the results that they have taken along with their fields. */
  readonly #taken = new Map<string, Set<NodeRef>>();

  constructor(private readonly tree: DocumentTree) {}

  /** Has to be told of each instruction before the replica carries it out. */
  note(instruction: TreeInstruction, opId: string): void {
    const updated = this.#updated;
    this.#updated = undefined;
    const [op, id] = instruction;
    if (op === TreeOp.Empty) {
      if (!isStep(instruction) && "resultOf" in instruction[1]) this.#updated = instruction[1].resultOf;
    } else if (updated && op === TreeOp.Insert) this.#fields.set(instruction[2]._id, updated);
    else if (updated && op === TreeOp.Split) {
      // The first half gets a new end.
      const first = this.tree.getNode(id as NodeRef)?.parent?.id;
      if (first !== undefined) this.#fields.set(idGenerator.tail(first), updated);
      this.#fields.set(instruction[2], updated);
    } else if (op === TreeOp.InsertText) this.#fields.delete(id);
    else if (TableColumns.isFitting(opId) && (op === TreeOp.Delete || op === TreeOp.Update)) {
      const event = eventOf(opId);
      if (this.#fields.has(id)) this.#taken.set(event, (this.#taken.get(event) ?? new Set()).add(id));
    }
  }

  /** Returns what deletes the results of fields that are gone, and strikes out those of fields that are to go. */
  findMisfits(): TreeInstruction[] {
    const taken = new Set([...this.#taken.values()].flatMap((results) => [...results]));
    const left = Array.from(this.#fields.keys(), liveNode).filter((node) => node !== undefined);
    // A deleted paragraph goes with the last of its text, and the marks have to go before.
    return left
      .toSorted((one, other) => Number(one.length > 0) - Number(other.length > 0))
      .flatMap((node): TreeInstruction[] => {
        const field = liveNode(this.#fields.get(node._id)!);
        if (ParagraphIdentity.is(node))
          return field || node.hasContent || node.isLastInParent ? [] : [deletionOf(node)];
        if (!field) return node.isSentinel ? [] : [deletionOf(node)];
        // Somebody may have kept it since.
        if (!field.del || node.del || taken.has(node._id)) return [];
        return [[TreeOp.Update, node._id, ["del"], withRevisionsOf(node._id, { del: toData(field.del) })!.del]];
      });
  }

  /** Returns an event that has taken along the result of a field that is back. Each is returned once. */
  findNeedless(): string | undefined {
    for (const [event, results] of this.#taken) {
      const fields = Array.from(results, (id) => liveNode(this.#fields.get(id)!));
      if (fields.some((field) => field && !field.del) && this.#taken.delete(event)) return event;
    }
    return undefined;
  }
}

function liveNode(id: NodeRef): ModelTreeNode | undefined {
  const node = modelNodeRegistry.get(id);
  return node?.hasRoot ? node : undefined;
}
