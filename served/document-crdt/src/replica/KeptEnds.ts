import { type NodeRef, REMOVED, type TreeInstruction, TreeOp, withRevisionsOf } from "@zorvy/document-editor/editing";
import { type DocumentTree, type EventManager, eventOf, holderOf, pageOf, type ReplicaNode } from "@zorvy/egwalker";
import { idGenerator } from "@zorvy/signals";
import {
  findAncestor,
  type ModelTreeNode,
  modelNodeRegistry,
  ParagraphIdentity,
  type ParagraphNode,
  type Snapshot,
} from "@zorvy/zizove";
import { TableColumns } from "./TableColumns.ts";

type Events = EventManager<TreeInstruction, never>;

/** What an event says of the end of a paragraph. */
interface SettledEnd {
  readonly paragraph: NodeRef;
  readonly end: string | undefined;
  readonly isStruck: boolean;
  /** The events that had struck it out. */
  readonly strikes: readonly string[];
}

/**
 * Sees to it that what somebody writes into a paragraph doesn't run into the next one, when others who don't know of it strike out the paragraph
 * with its end. Where he has cut that paragraph, their deletion ends with the letters that they meant. All pages that have the same events come to
 * the same.
 */
export class KeptEnds {
  /** By events. */
  readonly #settled = new Map<string, SettledEnd[]>();

  constructor(private readonly tree: DocumentTree) {}

  /** Has to be told of each instruction before the replica carries it out. */
  note([op, id, path, value]: TreeInstruction, opId: string): void {
    if (op !== TreeOp.Update || !TableColumns.isFitting(opId) || !idGenerator.isTail(id) || path[0] !== "del") return;
    const paragraph = this.tree.getNode(idGenerator.parentOfHeadOrTail(id));
    if (!paragraph) return;
    const strikes = strikesOf(paragraph.tail).map((strike) => eventOf(strike.opId));
    const settled = { paragraph: paragraph.id, end: paragraph.end, isStruck: value !== REMOVED, strikes };
    this.#settled.set(eventOf(opId), [...(this.#settled.get(eventOf(opId)) ?? []), settled]);
  }

  /** Returns events that have settled ends for words that are gone since, or for a deletion that was taken back. */
  findNeedless(events: Events): string[] {
    return [...this.#settled].flatMap(([event, ends]) => {
      // What is permanent stays as it is.
      if (!events.get(event)) this.#settled.delete(event);
      else if (ends.some((end) => this.#isNeedless(end)) && !events.isUndone(event)) return event;
      return [];
    });
  }

  #isNeedless({ paragraph, end, isStruck, strikes }: SettledEnd): boolean {
    const first = this.tree.getNode(paragraph);
    let holder = first && holderOf(first);
    while (holder && holder.end !== end) holder = holder.nextSibling?.cutBy && holder.nextSibling;
    const node = holder?.deepExists ? modelNodeRegistry.get(holder.id) : undefined;
    if (!ParagraphIdentity.is(node)) return false;
    const hasWords = leftIn(node).length > 0;
    if (isStruck || hasWords) return isStruck && hasWords;
    const isOfThese = ({ _id }: ModelTreeNode) =>
      strikesOf(this.tree.getNode(_id)?.own).some(({ opId }) => strikes.includes(eventOf(opId)));
    return struckIn(node).some(isOfThese);
  }

  /** Returns what settles the ends of paragraphs, where merges have changed something there. */
  findMisfits(changed: Iterable<NodeRef>, events: Events): TreeInstruction[] {
    const settled = new Map<ParagraphNode, unknown>();
    for (const first of this.#findFirst(changed)) {
      let paragraph: ModelTreeNode | undefined = first;
      while (ParagraphIdentity.is(paragraph) && this.#isOpen(paragraph)) {
        if (paragraph.tail!.del) this.#settle(paragraph, events, settled);
        paragraph = paragraph.nextSibling;
      }
    }
    return [...settled].map(([{ tail }, del]) => [TreeOp.Update, tail!._id, ["del"], del]);
  }

  /** The paragraphs with which those begin that run into each other, or were one for some. */
  #findFirst(changed: Iterable<NodeRef>): ParagraphNode[] {
    const known = new Set<ModelTreeNode>();
    return Array.from(changed).flatMap((id) => {
      const node = modelNodeRegistry.get(idGenerator.parentOfHeadOrTail(id));
      let paragraph = node?.hasRoot ? findAncestor(node, ParagraphIdentity.is) : undefined;
      while (ParagraphIdentity.is(paragraph) && !known.has(paragraph)) {
        known.add(paragraph);
        const { prevSibling: above } = paragraph;
        if (!ParagraphIdentity.is(above) || !this.#isOpen(above)) return paragraph;
        paragraph = above;
      }
      return [];
    });
  }

  /** Whether a paragraph's end is struck out, or unknown to some. */
  #isOpen(paragraph: ParagraphNode): boolean {
    return paragraph.tail!.del !== undefined || this.#makerOfEnd(paragraph) !== undefined;
  }

  /** The op that has put the end of a paragraph there, if it can still be undone. */
  #makerOfEnd({ _id }: ModelTreeNode): string | undefined {
    const end = this.tree.getNode(_id)?.end;
    const maker = end === undefined ? undefined : this.tree.getNode(idGenerator.parentOfHeadOrTail(end));
    const change = idGenerator.isHead(end ?? "") ? maker?.cutBy : maker?.insertedBy;
    return change?.isPermanent === false ? change.opId : undefined;
  }

  /** Notes what is to be said of the ends of a paragraph that somebody has struck out, which others may have cut. */
  #settle(last: ParagraphNode, events: Events, settled: Map<ParagraphNode, unknown>): void {
    const strikes = strikesOf(this.tree.getNode(last._id)?.tail);
    if (!strikes.length || strikes.some(({ isPermanent }) => isPermanent) || last.glyphNode.isSectionSplitter()) return;
    const isUnknown = (op: string | undefined) =>
      op !== undefined &&
      strikes.every(({ opId }) => pageOf(op) !== pageOf(opId) && !events.isKnownTo(eventOf(op), eventOf(opId)));
    const isUnaware = (op: string | undefined) =>
      strikes.some(({ opId }) => !events.isKnownTo(eventOf(opId), eventOf(op!)));
    const pieces = [last];
    for (let { prevSibling: above } = last; ParagraphIdentity.is(above); above = above.prevSibling) {
      if (!isUnknown(this.#makerOfEnd(above))) break;
      pieces.unshift(above);
    }
    for (const { _id } of pieces) this.tree.knowContent(_id);
    const written = pieces.flatMap(leftIn).flatMap(({ _id }) => this.tree.writersIn(_id));
    const ends = pieces.slice(0, -1).map((piece) => this.#makerOfEnd(piece));
    // Who leaves something of the paragraph joins that with the next one.
    if (!written.every(isUnknown) || ![...written, ...ends].some(isUnaware)) return;
    const isStruck = (paragraph: ParagraphNode) =>
      settled.has(paragraph) ? settled.get(paragraph) !== REMOVED : paragraph.tail!.del !== undefined;
    for (let { prevSibling: above } = pieces[0]!; ParagraphIdentity.is(above); above = above.prevSibling) {
      if (!isStruck(above)) break;
      if (leftIn(above).length) return;
    }
    const { del } = this.tree.propertiesOf(last.tail!._id) as Snapshot;
    const isEmpty = (piece: ParagraphNode) => !leftIn(piece).length && !struckIn(piece).length;
    if (pieces.every(isEmpty)) return;
    for (const piece of pieces) {
      const isGoing = !leftIn(piece).length && !isEmpty(piece);
      if (isGoing !== isStruck(piece)) settled.set(piece, isGoing ? withRevisionsOf(piece._id, { del })!.del : REMOVED);
    }
  }
}

/** What proposes to delete a node, or its end. */
function strikesOf(holder: ReplicaNode["tail"]) {
  return (holder?.proposed ?? []).flatMap(({ place, by }) => (place.path[0] === "del" ? by : []));
}

function leftIn(paragraph: ParagraphNode): ModelTreeNode[] {
  return shownIn(paragraph).filter(({ del }) => !del);
}

function struckIn(paragraph: ParagraphNode): ModelTreeNode[] {
  return shownIn(paragraph).filter(({ del }) => del);
}

function shownIn({ stableChildren }: ParagraphNode): ModelTreeNode[] {
  return [...stableChildren].filter(({ length, isSentinel }) => length && !isSentinel);
}
