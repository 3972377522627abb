import { isStep, type NodeRef, type Parting, type TreeInstruction, TreeOp } from "@zorvy/document-editor/editing";
import {
  compareOpIds,
  type DocumentTree,
  type EditEvent,
  type EventManager,
  eventOf,
  holderOf,
  internalOpId,
  pageOf,
  type ReplicaNode,
} from "@zorvy/egwalker";
import { ParagraphIdentity } from "@zorvy/zizove";
import type { NodeKind } from "./classifySnapshot.ts";
import { TableColumns } from "./TableColumns.ts";

/**
 * Sees to it that a new paragraph stays for the words that others have written there when whoever has put it beside the others undoes that. The
 * words would stand in one of these, as if they belonged to it.
 */
export class KeptParagraphs {
  /** By events: the paragraphs that they keep. */
  readonly #kept = new Map<string, Parting[1][]>();
  /** By the paragraphs in which the page has written last: what was cut off there. What anybody types after the cuts doesn't change that. */
  readonly #cutOff = new Map<ReplicaNode, NodeRef | undefined>();
  #lastCut = internalOpId(0);

  constructor(private readonly tree: DocumentTree) {}

  /** Has to be told of each instruction. */
  note(instruction: TreeInstruction, opId: string): void {
    const [op] = instruction;
    const isLetter = op === TreeOp.InsertText && compareOpIds(opId, this.#lastCut) > 0;
    if (this.#cutOff.size && !isLetter && op !== TreeOp.Empty) this.#cutOff.clear();
    if (op !== TreeOp.Empty || isStep(instruction) || !("parted" in instruction[1])) return;
    const event = eventOf(opId);
    this.#kept.set(event, [...(this.#kept.get(event) ?? []), instruction[1]]);
  }

  /** To be called once an event has undone another one. */
  noteUndone(): void {
    this.#cutOff.clear();
  }

  /** Returns the events that keep paragraphs whose authors have undone them, and of which no words are left. */
  findNeedless(): string[] {
    const hasWords = (paragraph: ReplicaNode | undefined) => paragraph && holderOf(paragraph).hasContent;
    const isNeedless = ({ parted, written }: Parting[1]) =>
      this.tree.getNode(parted)?.cutBy?.isOnlyKept === true && !hasWords(this.tree.getNode(written));
    return [...this.#kept].flatMap(([event, kept]) => (kept.every(isNeedless) ? event : []));
  }

  /** Returns an event that has let go of a paragraph as there were no words, though some are back since, and stand in the one beside it. */
  findReturned(events: EventManager<TreeInstruction, never>): string | undefined {
    const isReturned = ({ id, undoOf = "" }: EditEvent<TreeInstruction>) =>
      this.#kept.get(undoOf)?.some((parting) => this.#hasReturned(parting, undoOf, events)) && !events.isUndone(id);
    return this.#kept.size ? events.events.find(isReturned)?.id : undefined;
  }

  #hasReturned(
    { parted, written }: Parting[1],
    keeping: string,
    events: EventManager<TreeInstruction, never>,
  ): boolean {
    const paragraph = this.tree.getNode(written);
    if (!paragraph || this.tree.getNode(parted)?.cutBy?.exists !== false) return false;
    // What keeps a paragraph comes right after what its page has written there.
    const isWriting = (id: string) => TableColumns.nameEvent(pageOf(id)) === pageOf(keeping);
    const writing = events.get(keeping)?.frontier.findLast(isWriting);
    const words = writing === undefined ? [] : this.tree.typedBy(events.controlsOf(writing));
    return words.some(({ id }) => this.tree.getNode(id)?.parent === holderOf(paragraph));
  }

  /** Returns what keeps the new paragraphs of others in which a page has written with these instructions. */
  findWritten(instructions: readonly TreeInstruction[], page: string): Parting[] {
    const paragraphs = new Set<ReplicaNode>();
    for (const [index, instruction] of instructions.entries()) {
      const [op, id] = instruction;
      // What a field shows is nobody's words.
      if (isComputing(instructions[index - 1])) continue;
      const written = op === TreeOp.InsertText ? id : op === TreeOp.Insert ? String(instruction[2]._id) : undefined;
      const node = written === undefined ? undefined : this.tree.getNode(written);
      if (!node) continue;
      // Texts that look the same are one by now, and so is what was pasted with the paragraph around it.
      const holder = holderOf(node);
      const paragraph = holder !== node && isParagraph(holder) ? holder : holder.parent;
      if (holder.deepExists && isParagraph(paragraph)) paragraphs.add(paragraph);
    }
    return Array.from(paragraphs).flatMap((paragraph): Parting[] => {
      if (!this.#cutOff.has(paragraph)) this.#cutOff.set(paragraph, this.#findCutOff(paragraph, page));
      const parted = this.#cutOff.get(paragraph);
      return parted === undefined ? [] : [[TreeOp.Empty, { parted, written: paragraph.id }]];
    });
  }

  /**
   * Returns the paragraph that was cut off when somebody else has put a new one beside what was there before: it is that one, or the next.
   * Nothing where the two stand in the middle of what was one paragraph, as its halves belong together.
   */
  #findCutOff(paragraph: ReplicaNode, page: string): NodeRef | undefined {
    const { nextSibling: next } = paragraph;
    const cut = [paragraph, next].map(openCutOf).find((other) => other && pageOf(other.opId) !== page);
    if (!cut) return undefined;
    if (compareOpIds(cut.opId, this.#lastCut) > 0) this.#lastCut = cut.opId;
    const author = pageOf(cut.opId);
    const isCutOff = (node: ReplicaNode | undefined): node is ReplicaNode =>
      pageOf(openCutOf(node)?.opId ?? "") === author;
    const isOld = (node: ReplicaNode) =>
      this.tree.writersIn(node.id).some((op) => !op || (pageOf(op) !== author && compareOpIds(op, cut.opId) < 0));
    if (isOld(paragraph)) return undefined;
    let after = next;
    while (isCutOff(after) && !isOld(after)) after = after.nextSibling;
    if (!isCutOff(after)) return isCutOff(paragraph) ? paragraph.id : undefined;
    for (let node = paragraph; isCutOff(node) && node.previousSibling; ) {
      node = node.previousSibling;
      if (isOld(node)) return undefined;
    }
    return next!.id;
  }
}

function isComputing(instruction: TreeInstruction | undefined): boolean {
  return instruction?.[0] === TreeOp.Empty && !isStep(instruction) && "resultOf" in instruction[1];
}

/** What has cut a node off from the one before, if its author can still undo that. */
function openCutOf(node: ReplicaNode | undefined) {
  const cut = node?.cutBy;
  return cut?.exists && !cut.isPermanent ? cut : undefined;
}

function isParagraph(node: ReplicaNode | undefined): node is ReplicaNode {
  return (node?.meta as NodeKind | undefined)?.typeName === ParagraphIdentity._typeName;
}
