import type { Control } from "../controls/Control.ts";
import { eventIdOf } from "../events/eventIds.ts";
import type { NodeRegistry } from "../registry/NodeRegistry.ts";
import type { CollectionType } from "../sequences/createSequence.ts";
import type { JoinChange } from "./JoinChange.ts";
import { existedFor } from "./joinedNodes.ts";
import type { ReplicaNode } from "./ReplicaNode.ts";
import type { SplitChange } from "./SplitChange.ts";
import { SplitTextChange } from "./SplitTextChange.ts";
import { TextCursor } from "./TextCursor.ts";
import { type TextItem, TextRank } from "./TextEntry.ts";
import { TextRoot, textStartOf } from "./TextRoot.ts";
import { type TextOwner, TextSpan } from "./TextSpan.ts";
import { TextSplit } from "./TextSplit.ts";
import type { TextRange, TextStart } from "./TextStart.ts";
import type { TreeChange } from "./TreeChange.ts";
import {
  charactersFrom,
  isPermanentlyDeleted,
  isStart,
  joinStartingAt,
  lastItemOf,
  nodesJoinedAt,
  splitsAfter,
  textStartsAfter,
  textStartsWithin,
} from "./textPieces.ts";

/** Maximum length of a span that is merged from adjacent permanent spans. */
const LONGEST_SPAN = 2048;

/** The position of a character in a text node, or the end of its text. */
interface TextPlace {
  /** Index in the pieces of the node. */
  piece: number;
  /** The span with the character. At the end of the text, the item after it: a split, or `undefined`. */
  item: TextItem | undefined;
  offset: number;
  /** The number of characters by which the index is past the end. */
  excess: number;
}

/** The position for a new item: after `target`, in the piece `at` of the node. */
interface NewPlace {
  readonly target: TextItem;
  readonly at: number;
  /** The latest join of two texts that is between `target` and the next character. */
  readonly before: JoinChange | undefined;
}

/** The start of a text that was joined with the previous one. */
interface Seam extends NewPlace {
  readonly join: JoinChange;
}

/** The texts of all nodes of a replica. */
export class TextStore implements TextOwner {
  readonly collectionType: CollectionType | undefined;
  /** Spans that may have appeared or disappeared since the last commit. */
  readonly #changed = new Set<TextSpan>();
  readonly #cursors = new Map<TextItem, Set<TextCursor>>();
  /**
   * The last position that was edited, because the next edit is usually nearby: a span and its index in the text of the
   * node.
   */
  #last: { node: ReplicaNode; piece: number; item: TextItem; index: number } | undefined;

  /** The characters that the latest event has deleted. */
  #removed: { readonly event: string; readonly letters: Set<TextSpan> } | undefined;

  constructor(
    private readonly registry: NodeRegistry<ReplicaNode>,
    /** Called when characters have appeared or disappeared, even if only temporarily. */
    private readonly onChange: (span: TextSpan) => void,
  ) {
    this.collectionType = registry.collectionType;
  }

  /** Creates the text that a node has in the stored document. */
  load(node: ReplicaNode, text = node.meta.text ?? ""): void {
    const root = new TextRoot(node, this.collectionType);
    node.texts = [root];
    if (!text) return;
    const span = TextSpan.stored(this, text, this.registry.nextInternalId());
    root.item.sequence!.addAfter(root.item, span.item);
  }

  /**
   * Creates the text of a node that an event inserts. Undoing the event removes its characters, but not those of other
   * users.
   */
  loadTyped(node: ReplicaNode, opId: string): Control[] {
    const text = this.textOf(node);
    this.load(node, "");
    return text ? [this.insert(node, 0, text, opId)] : [];
  }

  /** Replaces the text of a node. */
  replaceText(node: ReplicaNode, text: string, opId: string): Control[] {
    const deleted = this.delete(node, 0, Number.POSITIVE_INFINITY);
    return text ? [...deleted, this.insert(node, 0, text, opId)] : deleted;
  }

  /** Replaces the text of a node if it differs. */
  updateText(node: ReplicaNode, text: string, opId: string): Control[] {
    return this.textOf(node) === text ? [] : this.replaceText(node, text, opId);
  }

  hasLetters(node: ReplicaNode): boolean {
    for (const { item: start } of node.texts ?? []) {
      for (let item = start.next; item && !isStart(item); item = item.next) {
        if (item.value instanceof TextSpan && item.exists) return true;
      }
    }
    return false;
  }

  /** The visible text of a node. */
  textOf(node: ReplicaNode): string {
    let text = "";
    for (const start of node.texts ?? []) {
      for (let item = start.item.next; item && !isStart(item); item = item.next) {
        if (item.value instanceof TextSpan && item.exists) text += item.value.text;
      }
    }
    return text;
  }

  /** The nodes whose text was joined with that of `node`, without those that had been deleted by then. */
  joinedWith(node: ReplicaNode): ReplicaNode[] {
    const joined: (ReplicaNode | undefined)[] = [];
    for (const start of node.texts ?? []) {
      joined.push(start.home);
      for (const cut of splitsAfter(start.item)) if (cut.isPresent) joined.push(cut.home);
    }
    return joined.filter((other) => other !== undefined && other !== node && other.isWanted) as ReplicaNode[];
  }

  /** The node to which the last character of a text belonged before texts were joined. */
  lastOwnerOf(node: ReplicaNode): ReplicaNode {
    let [owner, last] = [node, node];
    for (const start of node.texts ?? []) {
      owner = nodesJoinedAt([start])[0] ?? owner;
      for (let item = start.item.next; item && !isStart(item); item = item.next) {
        if (item.value instanceof TextSplit) owner = nodesJoinedAt([item.value])[0] ?? owner;
        else if (item.exists) last = owner;
      }
    }
    return last;
  }

  /** The nodes whose text begins after an item in the same node, because they were joined with it. */
  nodesJoinedAfter(item: TextItem): ReplicaNode[] {
    return nodesJoinedAt([...splitsAfter(item), ...textStartsAfter(textStartOf(item))]);
  }

  /**
   * Like `nodesJoinedAfter`, for ranges that were the whole text of a node and of which `last` is the last piece now.
   */
  nodesJoinedAfterRanges(ranges: readonly TextRange[], last: TextStart): ReplicaNode[] {
    const { end } = ranges.at(-1)!;
    const cuts = end && !isStart(end) ? [end.value as TextSplit, ...splitsAfter(end)] : [];
    return nodesJoinedAt([...cuts, ...textStartsAfter(last)]);
  }

  /** The nodes that begin where the pieces of a text end. */
  nodesAfterPieces(node: ReplicaNode): ReplicaNode[] {
    return this.rangesOf(node).flatMap(({ end }) => (end ? (end.value as TextSplit).home : []));
  }

  /** The current ranges of a node's text. Other users may split and join it later. */
  rangesOf(node: ReplicaNode): TextRange[] {
    return (node.texts ?? []).map((start) => {
      let { next: end } = start.item;
      while (end && !isStart(end)) end = end.next;
      return { start, end };
    });
  }

  /** The pieces that now contain these ranges of text. */
  startsIn(ranges: readonly TextRange[]): TextStart[] {
    return ranges.flatMap((range) => [
      range.start.owner ? range.start : textStartOf(range.start.item),
      ...textStartsWithin(range),
    ]);
  }

  /**
   * The nodes that only have pieces of these ranges, apart from text that was deleted for the author of a change.
   */
  ownersWithin(ranges: readonly TextRange[], change: TreeChange): ReplicaNode[] {
    const starts = ranges.flatMap((range) => [range.start, ...textStartsWithin(range)]);
    const owners = new Set(starts.flatMap(({ owner }) => owner ?? []));
    const isThere = (node?: ReplicaNode) => !node || existedFor(node, change);
    const isOther = (start: TextStart) =>
      !starts.includes(start) && (isThere(start.home) || nodesJoinedAt([...splitsAfter(start.item)]).some(isThere));
    // A node that was joined with the following text has more than these ranges, even if no piece begins there any
    // more.
    for (const { end } of ranges) {
      if (end && !isStart(end) && isOther(end.value as TextSplit)) owners.delete(textStartOf(end).owner!);
    }
    return [...owners].filter(({ texts }) => !texts!.some(isOther));
  }

  /** The nodes that begin in these ranges of text, including nodes that are now part of another one. */
  nodesIn(ranges: readonly TextRange[]): ReplicaNode[] {
    return ranges.flatMap(({ start, end }) => {
      const nodes = [start.home];
      for (let { next } = start.item; next && next !== end; next = next.next) {
        if (next.value instanceof TextSplit) nodes.push(next.value.home);
      }
      return nodes.filter((node) => node !== undefined);
    });
  }

  /** The deleted nodes that were joined with a text and have no characters left. */
  deletedNodesIn(node: ReplicaNode): ReplicaNode[] {
    const starts = (node.texts ?? []).flatMap((start) => [start, ...splitsAfter(start.item)]);
    return nodesJoinedAt(starts).filter((other) => !other.isWanted && charactersFrom(other.joinedAt!).next().done);
  }

  insert(node: ReplicaNode, index: number, text: string, opId: string): Control {
    const place = this.#find(node, index);
    const removed = this.#removed?.event === eventIdOf(opId) ? this.#removed.letters : undefined;
    const { target, at: piece } = this.#findInsertionPosition(node, place, removed);
    const rank = removed?.has(target.value as TextSpan) ? TextRank.Replacement : TextRank.Letters;
    const span = TextSpan.typed(this, text, opId, rank);
    target.sequence!.addAfter(target, span.item);
    const control = span.increment();
    this.#last = { node, piece, item: span.item, index: index - place.excess };
    return control;
  }

  /**
   * Text that the same event inserts afterwards replaces the deleted characters, and is put directly after them.
   */
  delete(node: ReplicaNode, index: number, length: number, opId?: string): Control[] {
    if (opId && this.#removed?.event !== eventIdOf(opId))
      this.#removed = { event: eventIdOf(opId), letters: new Set() };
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

  /** Marks the position where a change will split the text of a node. */
  cut(node: ReplicaNode, index: number, change: SplitChange, rank = TextRank.Cut): TextSplit {
    const place = this.#find(node, index);
    const isOpen = rank === TextRank.Cut && (!place.item || isStart(place.item));
    const { target, before } = this.#findInsertionPosition(node, place);
    const cut = new TextSplit(change, isOpen ? TextRank.OpenCut : rank, before, this.collectionType);
    target.sequence!.addAfter(target, cut.item);
    return cut;
  }

  /**
   * Returns a cursor that follows a character until it is released: the next or previous one as requested, or the only
   * neighbour.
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

  /**
   * Records what precedes a join for its author: the last character of these texts, or their start if they are empty.
   */
  recordJoin(nodes: readonly ReplicaNode[], join: JoinChange): void {
    const texts = nodes.flatMap(({ texts = [] }) => texts);
    for (const start of texts.toReversed()) {
      for (let item = lastItemOf(start); item !== start.item; item = item.prev!) {
        if (!(item.value instanceof TextSpan && item.exists)) continue;
        // Text that the same event has typed there stays before the join.
        if (eventIdOf(item.value.opId) !== eventIdOf(join.opId)) addJoin(item.value, join);
        return;
      }
    }
    addJoin(texts[0]!, join);
  }

  /** Also removes deleted characters that were only kept for this cursor. */
  releaseCursor(cursor: TextCursor): void {
    const { item } = cursor;
    this.#removeCursor(cursor);
    if (isPermanentlyDeleted(item) && !this.#cursors.has(item)) this.#removeItem(item);
  }

  #removeCursor(cursor: TextCursor): void {
    const cursors = this.#cursors.get(cursor.item);
    if (cursors?.delete(cursor) && !cursors.size) this.#cursors.delete(cursor.item);
  }

  /** The current position of a cursor. */
  positionOf({ item, offset }: Pick<TextCursor, "item" | "offset">): { node: ReplicaNode; index: number } {
    const { value } = item;
    const node = (value instanceof TextSplit && value.owner) || textStartOf(item).owner!;
    let index = item.exists ? offset : 0;
    for (const { item: first } of node.texts!) {
      for (let other: TextItem | undefined = first; other && (other === first || !isStart(other)); other = other.next) {
        if (other === item) return { node, index };
        if (other.value instanceof TextSpan && other.exists) index += other.value.text.length;
      }
    }
    return { node, index };
  }

  /** The node that contains the characters now. */
  ownerOf({ item }: TextSpan): ReplicaNode | undefined {
    return item.sequence && textStartOf(item).owner;
  }

  /** The nodes whose text may have changed since the last call. */
  takeChanged(): Iterable<ReplicaNode> {
    const owners = Array.from(this.#changed, (span) => this.ownerOf(span)).filter((owner) => owner !== undefined);
    this.#changed.clear();
    return new Set(owners);
  }

  clearLastPosition(): void {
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
      const { owner } = textStartOf(item);
      if (owner) this.registry.changes.registerText(owner.id);
    }
    this.#removeGone(item);
  }

  /**
   * Removes permanently deleted characters, and those before them, unless something still depends on their position.
   */
  #removeGone(last: TextItem): void {
    for (let item = last; isPermanentlyDeleted(item); ) {
      const before = item.prev!;
      // New text next to deleted characters goes before them, so a cursor that has lost its own character would end up
      // on the wrong side of the new text.
      if (!this.#cursors.has(item)) this.#removeItem(item);
      item = before;
    }
  }

  /** Removes the items that only exist for a permanently deleted node. */
  forget({ texts = [], cutBy }: ReplicaNode): void {
    this.#last = undefined;
    for (const start of texts) {
      const { item } = start;
      while (item.next && !isStart(item.next)) this.#removeItem(item.next);
      if (item.value) this.#removeItem(item);
    }
    const cut = cutBy instanceof SplitTextChange ? cutBy.cut : undefined;
    // Text inserted next to a join must find the same position on all replicas, so the split is kept if a join depends
    // on it.
    if (cut && !cut.owner && !cut.before && !joinStartingAt(cut)) this.#removeItem(cut.item);
  }

  #removeItem(item: TextItem): void {
    if (!item.sequence) return;
    const { value } = item;
    const before = item.prev!;
    this.#moveCursors(item, before, (cursor) => {
      cursor.offset = lengthOf(cursor.item);
    });
    item.remove();
    if (value instanceof TextSplit) this.#removeGone(before);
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

  /** Merges two permanent spans into one. */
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

  /**
   * Returns spans with exactly `length` visible characters from an item on, or fewer at the end of the text. Divides a
   * span where necessary.
   */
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
   * Returns the position for new text: directly after the visible text before it, and before all deleted characters
   * there. So text stays next to its author's words if these characters are restored, and the result doesn't depend on
   * which of them a replica still has.
   *
   * At the start of a text that was joined with the previous one, new text belongs to the joined text, in case the two
   * are separated again. Exception: the previous text has changed since the join, so that the new text may continue it.
   *
   * Text that replaces characters deleted by the same event goes directly after these.
   */
  #findInsertionPosition(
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
      const place = isFirst ? texts[at]! : (value as TextSpan | TextSplit);
      const { joins = [] } = place;
      isLast = (value instanceof TextSpan && target.exists) || (isFirst && !at);
      if (isLast) seams = seams.filter(({ join }) => joins.includes(join));
      else if (value instanceof TextSplit && value.isPresent) seams = seams.filter(({ join }) => !value.isBefore(join));
      const join = joinStartingAt(place);
      // Some replicas have already forgotten a text that was deleted for the author of the join around it.
      if (join && !(place as TextStart).home!.isJoinedOver) {
        // A text that was joined with an empty text is part of the empty one.
        seams = seams.map((seam) => (joins.includes(seam.join) ? { ...seam, join } : seam));
        seams.push({ target, at, before, join });
        before = laterOf(before, join);
      }
      if (!isLast) target = isFirst ? lastItemOf(texts[--at]!) : target.prev!;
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
