import {
  contentOfField,
  deletionOf,
  isStep,
  type NodeRef,
  type TreeInstruction,
  TreeOp,
  toData,
  withRevisionsOf,
} from "@zorvy/document-editor/editing";
import { compareOpIds, type DocumentTree, eventOf, internalOpId } from "@zorvy/egwalker";
import { idGenerator } from "@zorvy/signals";
import {
  ComputedField,
  compareNodes,
  type ModelTreeNode,
  modelNodeRegistry,
  ParagraphIdentity,
  TocIdentity,
} from "@zorvy/zizove";
import type { MergedDocument } from "./ModelUpdate.ts";
import { TableColumns } from "./TableColumns.ts";

/**
 * Sees to it that what a field shows goes with it, also when one user has brought it up to date while another one deleted it, and stands in it
 * where that one has only deleted the first lines. All pages that have the same events come to the same.
 */
export class FieldResults {
  /** By what updates have written: the field. What somebody has typed into is that user's own. */
  readonly #fields = new Map<NodeRef, NodeRef>();
  /** The field of which the next instruction writes the result. */
  #updated: NodeRef | undefined;
  /** By events: the results that they have taken along with their fields. */
  readonly #taken = new Map<string, Set<NodeRef>>();
  /** What was moved, as is the start of a field of which somebody deletes the first line. */
  readonly #moved = new Set<NodeRef>();
  /** What users have put elsewhere themselves, which can be a line of a field that is no part of that any more. */
  readonly #takenOut = new Set<NodeRef>();
  /** By events: the field that they have put in front of its results again. */
  readonly #returned = new Map<string, NodeRef>();
  /** By events: the fields of which they have taken away a result that stood beside a later one. */
  readonly #united = new Map<string, Set<NodeRef>>();

  constructor(
    private readonly tree: DocumentTree,
    private readonly places: Pick<MergedDocument, "snapshotOf">,
  ) {}

  /** Has to be told of each instruction before the replica carries it out. */
  note(instruction: TreeInstruction, opId: string): void {
    const updated = this.#updated;
    this.#updated = undefined;
    const [op, id] = instruction;
    if (op === TreeOp.Move || op === TreeOp.Insert) this.#noteMove(op === TreeOp.Move ? id : instruction[2]._id, opId);
    if (op === TreeOp.Move && !TableColumns.isFitting(opId)) this.#takenOut.add(id);
    if (op === TreeOp.Empty) {
      if (!isStep(instruction) && "resultOf" in instruction[1]) this.#updated = instruction[1].resultOf;
    } else if (updated && op === TreeOp.Insert) this.#fields.set(instruction[2]._id, updated);
    else if (updated && op === TreeOp.Split) {
      // The first half gets a new end.
      const first = this.tree.getNode(id as NodeRef)?.parent?.id;
      if (first !== undefined) this.#fields.set(idGenerator.tail(first), updated);
      this.#fields.set(instruction[2], updated);
    } else if (op === TreeOp.InsertText) this.#fields.delete(id);
    else if (updated && op === TreeOp.Delete) {
      const event = eventOf(opId);
      this.#united.set(event, (this.#united.get(event) ?? new Set()).add(updated));
    } else if (TableColumns.isFitting(opId) && this.#fields.has(id as NodeRef) && this.#isTaking(instruction)) {
      const event = eventOf(opId);
      this.#taken.set(event, (this.#taken.get(event) ?? new Set()).add(id as NodeRef));
    }
  }

  /** Links and texts also go once they are empty, though their field stays, and come back by themselves when they have letters again. */
  #isTaking(instruction: TreeInstruction): boolean {
    if (instruction[0] === TreeOp.Update) return instruction[2][0] === "del";
    if (instruction[0] !== TreeOp.Delete) return false;
    const [, id, , length] = instruction;
    return length !== 0 && !this.tree.getNode(id)?.meta.isMark;
  }

  /** Returns the field of which an update has written a node. */
  fieldOf(id: NodeRef): NodeRef | undefined {
    return this.#fields.get(id);
  }

  #noteMove(id: NodeRef, opId: string): void {
    if (!TableColumns.isFitting(opId)) this.#moved.add(id);
    else if (this.#moved.has(id)) this.#returned.set(eventOf(opId), id);
  }

  /**
   * Returns what puts fields in front of their results, deletes the results of those that are gone, and strikes out those of fields that are to
   * go.
   */
  findMisfits(): TreeInstruction[] {
    const taken = new Set([...this.#taken.values()].flatMap((results) => [...results]));
    const left = Array.from(this.#fields.keys(), liveNode).filter((node) => node !== undefined);
    const returned = [...this.#returnFields(left), ...this.#returnEnds(left)];
    if (returned.length) return returned;
    const doubled = [...new Set(this.#fields.values())].flatMap((field) => this.#uniteResults(field));
    if (doubled.length) return doubled;
    // A deleted paragraph goes with the last of its text, and the marks have to go before.
    return left
      .toSorted((one, other) => Number(one.length > 0) - Number(other.length > 0))
      .flatMap((node): TreeInstruction[] => {
        const field = this.#shownBy(node._id);
        if (ParagraphIdentity.is(node))
          return field || node.hasContent || node.isLastInParent ? [] : [deletionOf(node)];
        if (!field) return node.isSentinel ? [] : [deletionOf(node)];
        // Somebody may have kept it since.
        if (!field.del || node.del || taken.has(node._id)) return [];
        return [[TreeOp.Update, node._id, ["del"], withRevisionsOf(node._id, { del: toData(field.del) })!.del]];
      });
  }

  /**
   * Returns the field of which a node is the result, unless that is gone. A page number in contents is gone with these, and is to go with them: what
   * is left of a link would bring that back.
   */
  #shownBy(id: NodeRef): ModelTreeNode | undefined {
    const field = liveNode(this.#fields.get(id)!);
    if (!field || !this.#fields.has(field._id)) return field;
    const outer = this.#shownBy(field._id);
    return outer && field.del ? field : outer;
  }

  /**
   * Who updates a field twice takes away what he has written first, and not what others have written at the same moment. Who only proposes a result
   * leaves the place to those who have put theirs there for good.
   */
  #uniteResults(field: NodeRef): TreeInstruction[] {
    const results = contentInLine(field)?.filter((node) => this.#fields.has(node._id)) ?? [];
    if (results.length < 2) return [];
    const madeBy = ({ _id }: ModelTreeNode) => this.tree.getNode(_id)?.insertedBy?.opId ?? internalOpId(0);
    const isProposed = ({ ins }: ModelTreeNode) => Number(Boolean(ins));
    const [latest] = results.toSorted(
      (one, other) => isProposed(one) - isProposed(other) || compareOpIds(madeBy(other), madeBy(one)),
    );
    return results.flatMap((node) => (node === latest ? [] : [[TreeOp.Empty, { resultOf: field }], deletionOf(node)]));
  }

  #isTakenOut(node: ModelTreeNode): boolean {
    return [node, node.parent!].some(({ _id }) => this.#takenOut.has(_id));
  }

  /** The paragraph into which a field was moved may be gone by now, or follow the results. */
  #returnFields(results: readonly ModelTreeNode[]): TreeInstruction[] {
    const firsts = new Map<NodeRef, ModelTreeNode>();
    for (const node of results) {
      const field = this.#fields.get(node._id)!;
      if (!this.#moved.has(field) || !node.isLeaf || node.isSentinel) continue;
      if (this.#isTakenOut(node) && liveNode(field)) continue;
      const first = firsts.get(field);
      if (!first || compareNodes(node, first) < 0) firsts.set(field, node);
    }
    return [...firsts].flatMap(([id, first]): TreeInstruction[] => {
      const field = liveNode(id);
      const place = first.prevSibling?._id ?? first.parent!.head!._id;
      if (field) return compareNodes(field, first) < 0 ? [] : [[TreeOp.Move, id, place]];
      return this.tree.getNode(id)?.isKept ? [[TreeOp.Insert, place, this.places.snapshotOf(id)]] : [];
    });
  }

  /**
   * The end may be left in a paragraph that was deleted by somebody who saw it in another one, or in front of lines that two have written at the
   * same time.
   */
  #returnEnds(results: readonly ModelTreeNode[]): TreeInstruction[] {
    const lasts = new Map<NodeRef, ModelTreeNode>();
    for (const node of results) {
      const field = this.#fields.get(node._id)!;
      if (!node.isLeaf || node.isSentinel || !liveNode(field)) continue;
      if (this.#isTakenOut(node) && liveNode(idGenerator.end(field))) continue;
      const last = lasts.get(field);
      if (!last || compareNodes(last, node) < 0) lasts.set(field, node);
    }
    return [...lasts].flatMap(([id, last]): TreeInstruction[] => {
      const end = idGenerator.end(id);
      const present = liveNode(end);
      if (present) return compareNodes(last, present) < 0 ? [] : [[TreeOp.Move, end, last._id]];
      return this.tree.getNode(end)?.isKept ? [[TreeOp.Insert, last._id, this.places.snapshotOf(end)]] : [];
    });
  }

  /**
   * Returns an event that has taken along the result of a field that is back, or the only one that is left, or put a field where it is gone. Each is
   * returned once.
   */
  findNeedless(): string | undefined {
    for (const [event, field] of this.#returned) if (!liveNode(field) && this.#returned.delete(event)) return event;
    for (const [event, results] of this.#taken) {
      const fields = Array.from(results, (id) => liveNode(this.#fields.get(id)!));
      if (fields.some((field) => field && !field.del) && this.#taken.delete(event)) return event;
    }
    const isEmpty = (field: NodeRef) => contentInLine(field)?.length === 0;
    for (const [event, fields] of this.#united)
      if ([...fields].some(isEmpty) && this.#united.delete(event)) return event;
    return undefined;
  }
}

function liveNode(id: NodeRef): ModelTreeNode | undefined {
  const node = modelNodeRegistry.get(id);
  return node?.hasRoot ? node : undefined;
}

/** Returns what a field shows that stands in a line, as contents don't, nor what somebody has parted into lines. */
function contentInLine(id: NodeRef): ModelTreeNode[] | undefined {
  const field = liveNode(id);
  if (!(field instanceof ComputedField) || !field.isAlive || TocIdentity.is(field)) return undefined;
  return field.end.parent === field.parent ? contentOfField(field) : undefined;
}
