import { isStep, type Meaning, type NodeRef, type TreeInstruction, TreeOp } from "@zorvy/document-editor/editing";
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
  undoneLetters,
} from "@zorvy/egwalker";
import { ParagraphIdentity } from "@zorvy/zizove";
import type { NodeKind } from "./classifySnapshot.ts";
import { TableColumns } from "./TableColumns.ts";

type Parting = readonly [TreeOp.Empty, Extract<Meaning, { readonly parted: NodeRef }>];

/**
 * Sees to it that a new paragraph stays for the words that others have written there when whoever has put it beside the others undoes that. The
 * words would stand in one of these, as if they belonged to it.
 */
export class KeptParagraphs {
  /** By events: the paragraphs that they keep. */
  readonly #kept = new Map<string, Parting[1][]>();
  /** By the paragraphs in which the page has written last: what keeps them. What anybody types after the cuts doesn't change that. */
  readonly #written = new Map<ReplicaNode, readonly Parting[]>();
  #lastCut = internalOpId(0);

  constructor(private readonly tree: DocumentTree) {}

  /** Has to be told of each instruction. */
  note(instruction: TreeInstruction, opId: string): void {
    const [op] = instruction;
    const isLetter = op === TreeOp.InsertText && compareOpIds(opId, this.#lastCut) > 0;
    if (this.#written.size && !isLetter && op !== TreeOp.Empty) this.#written.clear();
    if (op !== TreeOp.Empty || isStep(instruction) || !("parted" in instruction[1])) return;
    const event = eventOf(opId);
    this.#kept.set(event, [...(this.#kept.get(event) ?? []), instruction[1]]);
  }

  /** To be called once an event has undone another one. */
  noteUndone(): void {
    this.#written.clear();
  }

  /** Returns the events that keep paragraphs whose authors have undone them, and of which no words are left, or none beside them. */
  findNeedless(): string[] {
    return [...this.#kept].flatMap(([event, kept]) =>
      kept.every((parting) => this.#isNeedless(parting)) ? event : [],
    );
  }

  #isNeedless({ parted, written, from = written }: Parting[1]): boolean {
    const hasWords = (id: NodeRef) => this.#holderOf(id)?.hasContent === true;
    return this.tree.getNode(parted)?.cutBy?.isOnlyKept === true && !(hasWords(written) && hasWords(from));
  }

  /** Returns an event that keeps words apart from a paragraph whose author had undone all of that before he heard of them. */
  findEmptied(events: EventManager<TreeInstruction, never>): string | undefined {
    const isEmptied = (parting: Parting[1]) => {
      const { parted, from } = parting;
      const paragraph = from === undefined ? undefined : this.#holderOf(from);
      if (!paragraph || !this.#isNeedless(parting)) return false;
      const cut = openCutOf(from === parted ? paragraph.nextSibling : paragraph);
      return !cut || cut.isOnlyKept || pageOf(cut.opId) !== pageOf(this.tree.getNode(parted)!.cutBy!.opId);
    };
    for (const [event, kept] of this.#kept) {
      // What is permanent keeps its paragraphs for good.
      if (!events.get(event)) this.#kept.delete(event);
      else if (kept.every(isEmptied) && !events.isUndone(event)) return event;
    }
    return undefined;
  }

  /** Returns what keeps words apart from the next new paragraph, once these events have let go of one as nothing was left beside them. */
  findBeside(needless: readonly string[]): Parting[][] {
    const partings = needless.flatMap((event) => this.#kept.get(event) ?? []);
    return partings.flatMap(({ parted, written, from }) => {
      const [cut, paragraph] = [this.tree.getNode(parted)?.cutBy, this.#holderOf(written)];
      if (from === undefined || !cut || !paragraph?.hasContent) return [];
      return this.#findPartings(paragraph, cut.opId).flatMap((parting) => (isBeside(parting) ? [[parting]] : []));
    });
  }

  #holderOf(id: NodeRef): ReplicaNode | undefined {
    const node = this.tree.getNode(id);
    return node && holderOf(node);
  }

  /** Returns an event that has let go of a paragraph as there were no words, though some are back since, and stand in the one beside it. */
  findReturned(events: EventManager<TreeInstruction, never>): string | undefined {
    const isReturned = (event: EditEvent<TreeInstruction>) =>
      this.#kept.get(event.undoOf ?? "")?.some((parting) => this.#hasReturned(parting, event, events)) &&
      !events.isUndone(event.id);
    return this.#kept.size ? events.events.find(isReturned)?.id : undefined;
  }

  #hasReturned(
    { parted, written, from }: Parting[1],
    { id: undoing, undoOf: keeping = "" }: EditEvent<TreeInstruction>,
    events: EventManager<TreeInstruction, never>,
  ): boolean {
    const [paragraph, cut] = [this.#holderOf(written), this.tree.getNode(parted)?.cutBy];
    // Another new paragraph is there again once its author has done that again.
    if (!paragraph || !cut || cut.isOnlyKept || (cut.exists && from === undefined)) return false;
    if (!cut.exists && from !== undefined && !this.#bringsBack(paragraph, undoing, events)) return false;
    // What keeps a paragraph comes right after what its page has written there, or after what keeps it, too.
    const before = (event: string) => events.get(event)?.frontier ?? [];
    const isWriting = (id: string) => TableColumns.nameEvent(pageOf(id)) === pageOf(keeping);
    let first = keeping;
    for (let other: string | undefined = first; other; other = before(first).find((id) => this.#kept.has(id)))
      first = other;
    const writing = before(first).findLast(isWriting);
    const words = writing === undefined ? [] : this.tree.typedBy(events.controlsOf(writing));
    return words.some(({ id }) => this.tree.getNode(id)?.parent === paragraph);
  }

  /**
   * Whether a user has undone something since that event, and brought words back into a paragraph. So each time is answered only once, also where
   * nothing stands beside these words, and they are let go again.
   */
  #bringsBack(paragraph: ReplicaNode, since: string, events: EventManager<TreeInstruction, never>): boolean {
    return events.events.some(({ id, undoOf }) => {
      if (undoOf === undefined || TableColumns.isFitting(id) || events.isKnownTo(id, since)) return false;
      let undone = undoOf;
      for (let other = events.get(undone); other?.undoOf; other = events.get(undone)) undone = other.undoOf;
      const { typed, removed } = undoneLetters(events.controlsOf(undone));
      return this.tree
        .presentLetters([...typed, ...removed])
        .some(({ id: text }) => this.tree.getNode(text)?.parent === paragraph);
    });
  }

  /**
   * Returns what keeps the new paragraphs of others in which a page has written with these instructions. What keeps them apart from each other is let
   * go of one by one.
   */
  findWritten(instructions: readonly TreeInstruction[], page: string): Parting[][] {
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
    const partings = Array.from(paragraphs).flatMap((paragraph) => {
      const known = this.#written.get(paragraph) ?? this.#findCutOff(paragraph, page);
      this.#written.set(paragraph, known);
      return known;
    });
    const kept = partings.filter((parting) => !isBeside(parting));
    return [...(kept.length ? [kept] : []), ...partings.filter(isBeside).map((parting) => [parting])];
  }

  #findCutOff(paragraph: ReplicaNode, page: string): Parting[] {
    const cut = [paragraph, paragraph.nextSibling].map(openCutOf).find((other) => other && pageOf(other.opId) !== page);
    if (!cut) return [];
    if (compareOpIds(cut.opId, this.#lastCut) > 0) this.#lastCut = cut.opId;
    return this.#findPartings(paragraph, cut.opId);
  }

  /**
   * Returns what keeps a paragraph apart from what was there before when somebody else has put it beside that with such a cut, and from other new
   * ones. Nothing where they stand in the middle of what was one paragraph, as its halves belong together.
   */
  #findPartings(paragraph: ReplicaNode, cut: string): Parting[] {
    const { previousSibling: previous, nextSibling: next } = paragraph;
    const author = pageOf(cut);
    const isCutOff = (node: ReplicaNode | undefined): node is ReplicaNode =>
      pageOf(openCutOf(node)?.opId ?? "") === author;
    const isOld = (node: ReplicaNode) =>
      this.tree.writersIn(node.id).some((op) => !op || (pageOf(op) !== author && compareOpIds(op, cut) < 0));
    if (isOld(paragraph)) return [];
    let after = next;
    while (isCutOff(after) && !isOld(after)) after = after.nextSibling;
    const isBeforeOld = isCutOff(after);
    for (let node = paragraph; isBeforeOld && isCutOff(node) && node.previousSibling; ) {
      node = node.previousSibling;
      if (isOld(node)) return [];
    }
    const keep = (parted: ReplicaNode | undefined, from?: ReplicaNode): Parting[] =>
      isCutOff(parted)
        ? [[TreeOp.Empty, { parted: parted.id, written: paragraph.id, ...(from && { from: from.id }) }]]
        : [];
    return isBeforeOld ? [...keep(next), ...keep(paragraph, previous)] : [...keep(paragraph), ...keep(next, next)];
  }
}

/** Whether it keeps a new paragraph apart from another new one. */
function isBeside([, { from }]: Parting): boolean {
  return from !== undefined;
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
