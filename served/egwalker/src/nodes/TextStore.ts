import type { Control } from "../controls/Control.ts";
import { eventOf } from "../events/eventIds.ts";
import type { NodeRegistry } from "../registry/NodeRegistry.ts";
import type { CollectionType } from "../sequences/createSequence.ts";
import type { CutChange } from "./CutChange.ts";
import type { JoinChange } from "./JoinChange.ts";
import { wasThere } from "./joinedNodes.ts";
import type { ReplicaNode } from "./ReplicaNode.ts";
import { SplitTextChange } from "./SplitTextChange.ts";
import { TextCursor } from "./TextCursor.ts";
import { TextCut } from "./TextCut.ts";
import { type TextItem, TextRank } from "./TextEntry.ts";
import { startOf, TextRoot } from "./TextRoot.ts";
import { type TextOwner, TextSpan } from "./TextSpan.ts";
import type { TextRange, TextStart } from "./TextStart.ts";
import type { TreeChange } from "./TreeChange.ts";
import {
  cutsBehind,
  isGone,
  isStart,
  joinAt,
  joinedAt,
  lastIn,
  lettersAt,
  startsBehind,
  startsWithin,
} from "./textPieces.ts";

/** Permanent letters that touch are kept together up to this length. */
const LONGEST_SPAN = 2048;

/** A character of a text node, or the end of its text. */
interface TextPlace {
  /** Of the pieces of the node. */
  piece: number;
  /** The letters that hold the character. At the end, what stands behind the text: a cut or nothing. */
  item: TextItem | undefined;
  offset: number;
  /** How far the index lies behind the end. */
  excess: number;
}

/** Where something new comes: behind this, in one of the pieces of the node. */
interface NewPlace {
  readonly target: TextItem;
  readonly at: number;
  /** The latest join of two texts that has its place behind this, in front of the next letter. */
  readonly before: JoinChange | undefined;
}

/** Where a text begins that was joined with the one in front. */
interface Seam extends NewPlace {
  readonly join: JoinChange;
}

/** The texts of all nodes of a replica. */
export class TextStore implements TextOwner {
  readonly collectionType: CollectionType | undefined;
  /** Letters that may have appeared or disappeared since the last commit. */
  readonly #changed = new Set<TextSpan>();
  readonly #cursors = new Map<TextItem, Set<TextCursor>>();
  /**
   * Where the last change was, as the next one is mostly there too: the letters, and their place in the text of the
   * node.
   */
  #last: { node: ReplicaNode; piece: number; item: TextItem; index: number } | undefined;

  /** The letters that the latest event has deleted. */
  #removed: { readonly event: string; readonly letters: Set<TextSpan> } | undefined;

  constructor(
    private readonly registry: NodeRegistry<ReplicaNode>,
    /** The letters have appeared or disappeared, if only for a while. */
    private readonly onChange: (span: TextSpan) => void,
  ) {
    this.collectionType = registry.collectionType;
  }

  /** Makes the text that a node has from the start. */
  load(node: ReplicaNode, text = node.meta.text ?? ""): void {
    const root = new TextRoot(node, this.collectionType);
    node.texts = [root];
    if (!text) return;
    const span = TextSpan.stored(this, text, this.registry.nextInternalId());
    root.item.sequence!.addAfter(root.item, span.item);
  }

  /**
   * Makes the text of a node that an event brings. Taking the event out takes out its letters, and leaves those of
   * others.
   */
  loadTyped(node: ReplicaNode, opId: string): Control[] {
    const text = this.textOf(node);
    this.load(node, "");
    return text ? [this.insert(node, 0, text, opId)] : [];
  }

  /** Gives a node another text. */
  rewrite(node: ReplicaNode, text: string, opId: string): Control[] {
    const deleted = this.delete(node, 0, Number.POSITIVE_INFINITY);
    return text ? [...deleted, this.insert(node, 0, text, opId)] : deleted;
  }

  /** Changes as much of a text as differs. */
  correct(node: ReplicaNode, text: string, opId: string): Control[] {
    return this.textOf(node) === text ? [] : this.rewrite(node, text, opId);
  }

  hasLetters(node: ReplicaNode): boolean {
    for (const { item: start } of node.texts ?? []) {
      for (let item = start.next; item && !isStart(item); item = item.next) {
        if (item.value instanceof TextSpan && item.exists) return true;
      }
    }
    return false;
  }

  /** The letters that exist. */
  textOf(node: ReplicaNode): string {
    let text = "";
    for (const start of node.texts ?? []) {
      for (let item = start.item.next; item && !isStart(item); item = item.next) {
        if (item.value instanceof TextSpan && item.exists) text += item.value.text;
      }
    }
    return text;
  }

  /**
   * The nodes of which the text begins in that of another one, since they were joined with it. Without those that were
   * gone by then.
   */
  joinedWith(node: ReplicaNode): ReplicaNode[] {
    const joined: (ReplicaNode | undefined)[] = [];
    for (const start of node.texts ?? []) {
      joined.push(start.home);
      for (const cut of cutsBehind(start.item)) if (cut.isPresent) joined.push(cut.home);
    }
    return joined.filter((other) => other !== undefined && other !== node && other.isWanted) as ReplicaNode[];
  }

  /** Whose the last letter of a text was, before that was joined with others. */
  lastOf(node: ReplicaNode): ReplicaNode {
    let [owner, last] = [node, node];
    for (const start of node.texts ?? []) {
      owner = joinedAt([start])[0] ?? owner;
      for (let item = start.item.next; item && !isStart(item); item = item.next) {
        if (item.value instanceof TextCut) owner = joinedAt([item.value])[0] ?? owner;
        else if (item.exists) last = owner;
      }
    }
    return last;
  }

  /** The nodes of which the text begins behind an item, in the same node, since they were joined with that. */
  joinedBehind(item: TextItem): ReplicaNode[] {
    return joinedAt([...cutsBehind(item), ...startsBehind(startOf(item))]);
  }

  /** The same for stretches that were the whole text of a node, of which this is the last piece now. */
  joinedBehindAll(ranges: readonly TextRange[], last: TextStart): ReplicaNode[] {
    const { end } = ranges.at(-1)!;
    const cuts = end && !isStart(end) ? [end.value as TextCut, ...cutsBehind(end)] : [];
    return joinedAt([...cuts, ...startsBehind(last)]);
  }

  /** The nodes that begin where the pieces of a text end. */
  nodesBehind(node: ReplicaNode): ReplicaNode[] {
    return this.rangesOf(node).flatMap(({ end }) => (end ? (end.value as TextCut).home : []));
  }

  /** Where the text of a node is. Others may cut and join it. */
  rangesOf(node: ReplicaNode): TextRange[] {
    return (node.texts ?? []).map((start) => {
      let { next: end } = start.item;
      while (end && !isStart(end)) end = end.next;
      return { start, end };
    });
  }

  /** The pieces that stretches of text are in now. */
  startsIn(ranges: readonly TextRange[]): TextStart[] {
    return ranges.flatMap((range) => [
      range.start.owner ? range.start : startOf(range.start.item),
      ...startsWithin(range),
    ]);
  }

  /** The nodes that have nothing but pieces of these stretches, and what was gone for the author of a change. */
  ownersWithin(ranges: readonly TextRange[], change: TreeChange): ReplicaNode[] {
    const starts = ranges.flatMap((range) => [range.start, ...startsWithin(range)]);
    const owners = new Set(starts.flatMap(({ owner }) => owner ?? []));
    const isThere = (node?: ReplicaNode) => !node || wasThere(node, change);
    const isOther = (start: TextStart) =>
      !starts.includes(start) && (isThere(start.home) || joinedAt([...cutsBehind(start.item)]).some(isThere));
    // One that was joined with what follows has more, also where no piece begins there any more.
    for (const { end } of ranges) {
      if (end && !isStart(end) && isOther(end.value as TextCut)) owners.delete(startOf(end).owner!);
    }
    return [...owners].filter(({ texts }) => !texts!.some(isOther));
  }

  /** The nodes that begin in stretches of text, also those that are a part of another one now. */
  nodesIn(ranges: readonly TextRange[]): ReplicaNode[] {
    return ranges.flatMap(({ start, end }) => {
      const nodes = [start.home];
      for (let { next } = start.item; next && next !== end; next = next.next) {
        if (next.value instanceof TextCut) nodes.push(next.value.home);
      }
      return nodes.filter((node) => node !== undefined);
    });
  }

  /** The deleted nodes that were joined with a text, and of which no letter is left. */
  goneIn(node: ReplicaNode): ReplicaNode[] {
    const starts = (node.texts ?? []).flatMap((start) => [start, ...cutsBehind(start.item)]);
    return joinedAt(starts).filter((other) => !other.isWanted && lettersAt(other.joinedAt!).next().done);
  }

  insert(node: ReplicaNode, index: number, text: string, opId: string): Control {
    const place = this.#find(node, index);
    const removed = this.#removed?.event === eventOf(opId) ? this.#removed.letters : undefined;
    const { target, at: piece } = this.#placeBehind(node, place, removed);
    const rank = removed?.has(target.value as TextSpan) ? TextRank.Replacement : TextRank.Letters;
    const span = TextSpan.typed(this, text, opId, rank);
    target.sequence!.addAfter(target, span.item);
    const control = span.increment();
    this.#last = { node, piece, item: span.item, index: index - place.excess };
    return control;
  }

  /** What its event puts into the place of the letters stands right behind them. */
  delete(node: ReplicaNode, index: number, length: number, opId?: string): Control[] {
    if (opId && this.#removed?.event !== eventOf(opId)) this.#removed = { event: eventOf(opId), letters: new Set() };
    if (!length) return [];
    const { piece, item, offset, excess } = this.#find(node, index);
    if (excess || !item || isStart(item)) return [];
    const first = offset ? this.#divide(item, offset) : item;
    const controls = this.#spansFrom(node, piece, first, length).map((span) => {
      if (opId) this.#removed!.letters.add(span);
      return span.decrement();
    });
    this.#last = { node, piece, item: first, index };
    return controls;
  }

  /** Marks the place where a change will cut the text of a node. */
  cut(node: ReplicaNode, index: number, change: CutChange, rank = TextRank.Cut): TextCut {
    const place = this.#find(node, index);
    const isOpen = rank === TextRank.Cut && (!place.item || isStart(place.item));
    const { target, before } = this.#placeBehind(node, place);
    const cut = new TextCut(change, isOpen ? TextRank.OpenCut : rank, before, this.collectionType);
    target.sequence!.addAfter(target, cut.item);
    return cut;
  }

  /**
   * A cursor that follows its character until it is released. Where there is none on that side, it takes the other one.
   */
  keepCursor(node: ReplicaNode, index: number, holdsNext: boolean): TextCursor {
    const { item, offset } = this.#find(node, holdsNext || !index ? index : index - 1);
    const cursor =
      item && !isStart(item)
        ? new TextCursor(item, holdsNext || !index ? offset : offset + 1, holdsNext || !index)
        : this.#cursorAtEnd(node);
    this.#addCursor(cursor);
    return cursor;
  }

  /** Notes what stands in front of a join for its author: the last letter of these texts, or else their start. */
  noteJoin(nodes: readonly ReplicaNode[], join: JoinChange): void {
    const texts = nodes.flatMap(({ texts = [] }) => texts);
    for (const start of texts.toReversed()) {
      for (let item = lastIn(start); item !== start.item; item = item.prev!) {
        if (!(item.value instanceof TextSpan && item.exists)) continue;
        // What he was just writing there goes on in front of it.
        if (eventOf(item.value.opId) !== eventOf(join.opId)) addJoin(item.value, join);
        return;
      }
    }
    addJoin(texts[0]!, join);
  }

  /** Letters that were only there for the cursor go with it. */
  releaseCursor(cursor: TextCursor): void {
    const { item } = cursor;
    this.#removeCursor(cursor);
    if (isGone(item) && !this.#cursors.has(item)) this.#removeItem(item);
  }

  #removeCursor(cursor: TextCursor): void {
    const cursors = this.#cursors.get(cursor.item);
    if (cursors?.delete(cursor) && !cursors.size) this.#cursors.delete(cursor.item);
  }

  /** Where a cursor is now. */
  placeOf({ item, offset }: Pick<TextCursor, "item" | "offset">): { node: ReplicaNode; index: number } {
    const { value } = item;
    const node = (value instanceof TextCut && value.owner) || startOf(item).owner!;
    let index = item.exists ? offset : 0;
    for (const { item: first } of node.texts!) {
      for (let other: TextItem | undefined = first; other && (other === first || !isStart(other)); other = other.next) {
        if (other === item) return { node, index };
        if (other.value instanceof TextSpan && other.exists) index += other.value.text.length;
      }
    }
    return { node, index };
  }

  /** The node that has the letters now. */
  ownerOf({ item }: TextSpan): ReplicaNode | undefined {
    return item.sequence && startOf(item).owner;
  }

  /** The nodes whose text may have changed since the last call. */
  takeChanged(): Iterable<ReplicaNode> {
    const owners = Array.from(this.#changed, (span) => this.ownerOf(span)).filter((owner) => owner !== undefined);
    this.#changed.clear();
    return new Set(owners);
  }

  forgetPlace(): void {
    this.#last = undefined;
  }

  onSpanChange(span: TextSpan): void {
    this.#last = undefined;
    this.#changed.add(span);
    this.onChange(span);
  }

  onSpanStable(span: TextSpan): void {
    const { item } = span;
    if (!item.sequence) return;
    this.#last = undefined;
    if (span.exists) {
      this.#joinWithNext(item);
      this.#joinWithNext(item.prev!);
      return;
    }
    if (this.#changed.delete(span)) {
      const { owner } = startOf(item);
      if (owner) this.registry.changes.registerText(owner.id);
    }
    this.#removeGone(item);
  }

  /**
   * Removes letters that are gone for good, and those in front of them, unless something still depends on where they
   * were.
   */
  #removeGone(last: TextItem): void {
    for (let item = last; isGone(item); ) {
      const before = item.prev!;
      // What is new beside deleted letters stands in front of them, so a cursor that has lost its own would end up on
      // the wrong side of that.
      if (!this.#cursors.has(item)) this.#removeItem(item);
      item = before;
    }
  }

  /** Removes what stands only for a node that is gone for good. */
  forget({ texts = [], cutBy }: ReplicaNode): void {
    this.#last = undefined;
    for (const start of texts) {
      const { item } = start;
      while (item.next && !isStart(item.next)) this.#removeItem(item.next);
      if (item.value) this.#removeItem(item);
    }
    const cut = cutBy instanceof SplitTextChange ? cutBy.cut : undefined;
    // What is new beside a join still has to find the place where all others do.
    if (cut && !cut.owner && !cut.before && !joinAt(cut)) this.#removeItem(cut.item);
  }

  #removeItem(item: TextItem): void {
    if (!item.sequence) return;
    const { value } = item;
    const before = item.prev!;
    this.#moveCursors(item, before, (cursor) => {
      cursor.offset = lengthOf(cursor.item);
    });
    item.remove();
    if (value instanceof TextCut) this.#removeGone(before);
  }

  #cursorAtEnd(node: ReplicaNode): TextCursor {
    let item = node.texts!.at(-1)!.item;
    while (item.next && !isStart(item.next)) item = item.next;
    return new TextCursor(item, lengthOf(item), false);
  }

  #addCursor(cursor: TextCursor): void {
    const cursors = this.#cursors.get(cursor.item);
    if (cursors) cursors.add(cursor);
    else this.#cursors.set(cursor.item, new Set([cursor]));
  }

  #moveCursors(
    from: TextItem,
    to: TextItem,
    change: (cursor: TextCursor) => void,
    test = (_: TextCursor) => true,
  ): void {
    for (const cursor of this.#cursors.get(from) ?? []) {
      if (!test(cursor)) continue;
      this.#removeCursor(cursor);
      cursor.item = to;
      change(cursor);
      this.#addCursor(cursor);
    }
  }

  #divide(item: TextItem, offset: number): TextItem {
    const rest = (item.value as TextSpan).divide(offset).item;
    this.#moveCursors(
      item,
      rest,
      (cursor) => {
        cursor.offset -= offset;
      },
      (cursor) => cursor.offset > offset || (cursor.offset === offset && cursor.holdsNext),
    );
    return rest;
  }

  /** Makes one span of two that are permanent. */
  #joinWithNext(item: TextItem): void {
    const { value: span, next } = item;
    const rest = next?.value;
    if (!isPermanent(span) || !isPermanent(rest) || span.text.length + rest.text.length > LONGEST_SPAN) return;
    const { length } = span.text;
    this.#moveCursors(rest.item, item, (cursor) => {
      cursor.offset += length;
    });
    span.text += rest.text;
    span.joins = rest.joins;
    rest.item.remove();
  }

  /** So many letters that exist, from an item on, as spans that hold no others. */
  #spansFrom(node: ReplicaNode, piece: number, first: TextItem | undefined, length: number): TextSpan[] {
    const spans: TextSpan[] = [];
    let item: TextItem | undefined = first;
    for (let left = length; left > 0; item = item.next) {
      while (!item || isStart(item)) {
        const start: TextStart | undefined = node.texts![++piece];
        if (!start) return spans;
        item = start.item.next;
      }
      const { value } = item as TextItem;
      if (!(value instanceof TextSpan) || !value.exists) continue;
      if (value.text.length > left) this.#divide(item, left);
      left -= value.text.length;
      spans.push(value);
    }
    return spans;
  }

  /**
   * Something new stands right behind what exists in front of it, and before all that was deleted there: who writes on
   * stays beside their own words, should the others come back. So it doesn't matter which of the deleted letters a
   * replica still has, nor of which pieces it knows the text to be joined. Where another text begins that was joined
   * with the one in front, it belongs to that, should they come apart: but not where something else stands in front now
   * than for who has joined them, as it may go on with that. What takes the place of letters that its event has removed
   * stands right behind these.
   */
  #placeBehind(
    node: ReplicaNode,
    { piece, item: found, offset }: TextPlace,
    removed?: ReadonlySet<TextSpan>,
  ): NewPlace {
    const next = offset ? this.#divide(found!, offset) : found;
    const texts = node.texts!;
    let target = next ? next.prev! : texts[piece]!.item.sequence!.last;
    let at = piece;
    let before: JoinChange | undefined;
    let seams: Seam[] = [];
    for (let isLast = false; !isLast; ) {
      const { value } = target;
      if (removed?.has(value as TextSpan)) return { target, at, before };
      const isFirst = target === texts[at]!.item;
      const place = isFirst ? texts[at]! : (value as TextSpan | TextCut);
      const { joins = [] } = place;
      isLast = (value instanceof TextSpan && target.exists) || (isFirst && !at);
      if (isLast) seams = seams.filter(({ join }) => joins.includes(join));
      else if (value instanceof TextCut && value.isPresent) seams = seams.filter(({ join }) => !value.isBefore(join));
      const join = joinAt(place);
      // Not every copy still has a text that was gone for who has joined those around it.
      if (join && !(place as TextStart).home!.isJoinedOver) {
        // What was joined with an empty text is a part of that.
        seams = seams.map((seam) => (joins.includes(seam.join) ? { ...seam, join } : seam));
        seams.push({ target, at, before, join });
        before = laterOf(before, join);
      }
      if (!isLast) target = isFirst ? lastIn(texts[--at]!) : target.prev!;
    }
    return seams[0] ?? { target, at, before };
  }

  #find(node: ReplicaNode, index: number): TextPlace {
    const texts = node.texts!;
    let piece = 0;
    let item = texts[0]!.item.next;
    let left = index;
    const last = this.#last;
    if (last?.node === node && index >= last.index) {
      ({ piece, item } = last);
      left -= last.index;
    } else if (last?.node === node && last.index - index < index) {
      const start = texts[last.piece]!.item;
      let [from, at] = [last.item, last.index];
      while (at > index && from !== start) {
        from = from.prev!;
        if (from.value instanceof TextSpan && from.exists) at -= from.value.text.length;
      }
      if (at <= index) {
        [piece, item] = [last.piece, from];
        left -= at;
      }
    }
    for (; ; item = item.next) {
      while (!item || isStart(item)) {
        if (piece + 1 === texts.length) return { piece, item, offset: 0, excess: left };
        item = texts[++piece]!.item.next;
      }
      const { value } = item as TextItem;
      if (!(value instanceof TextSpan) || !value.exists) continue;
      if (left < value.text.length) return { piece, item, offset: left, excess: 0 };
      left -= value.text.length;
    }
  }
}

function lengthOf({ value }: TextItem): number {
  return value instanceof TextSpan ? value.text.length : 0;
}

function laterOf(a: JoinChange | undefined, b: JoinChange): JoinChange {
  return a && b.compareTo(a) < 0 ? a : b;
}

function addJoin(place: TextSpan | TextStart, join: JoinChange): void {
  place.joins = [...(place.joins ?? []), join];
}

function isPermanent(value: unknown): value is TextSpan {
  return value instanceof TextSpan && value.stable && value.exists;
}
