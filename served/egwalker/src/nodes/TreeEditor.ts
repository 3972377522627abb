import { eventOf } from "../events/eventIds.ts";
import { isCutUndone } from "./CutChange.ts";
import type { JoinChange } from "./JoinChange.ts";
import type { Journal } from "./Journal.ts";
import {
  cutFrom,
  endBefore,
  endOf,
  firstJoined,
  firstLeft,
  isUnknownTo,
  joinedBehind,
  partsBehind,
  wasThere,
} from "./joinedNodes.ts";
import { MoveChange } from "./MoveChange.ts";
import type { NodeStore } from "./NodeStore.ts";
import { isPieceOf } from "./nodesAround.ts";
import type { PropertyEditor } from "./PropertyEditor.ts";
import { holderOf, isPlacedDeep, placedNamesakeOf, type ReplicaNode, staying } from "./ReplicaNode.ts";
import { SplitChange } from "./SplitChange.ts";
import type { TextCut } from "./TextCut.ts";
import { startOf } from "./TextRoot.ts";
import type { TextRange, TextStart } from "./TextStart.ts";
import { Effect, type TreeChange } from "./TreeChange.ts";
import { cutsBehind, mayReturnBehind } from "./textPieces.ts";

/** Where a node was put, as its author saw it: behind a sibling, or else in front of all children of a parent. */
export interface TreePlace {
  readonly previous: ReplicaNode | undefined;
  readonly parent: ReplicaNode;
  /**
   * The first child that was there, in case the parent has none of its own any more. Or else the text in front of which
   * it belongs.
   */
  readonly next: ReplicaNode | undefined;
  /** What follows the sibling, if that is a mark. Others may move it with what it marks, and not what stands there. */
  readonly behindMark?: ReplicaNode | undefined;
}

/** What changes do to the tree. Everything goes through the journal, so that it can be taken back. */
export class TreeEditor {
  constructor(
    readonly journal: Journal,
    private readonly nodes: NodeStore,
    readonly properties: PropertyEditor,
  ) {}

  /** Whether anything is in a node that some event may show. */
  mayReturn(node: ReplicaNode): boolean {
    if (node.isText) return node.texts ? node.texts.some(({ item }) => mayReturnBehind(item)) : Boolean(node.meta.text);
    if (!node.isTree) return node.isKept && !node.meta.isMark;
    for (let child = node.first; child; child = child.next) if (this.mayReturn(child)) return true;
    return false;
  }

  /**
   * Whether the name of a new node, or of one in it, has gone to another one. The later of two events loses, but for
   * texts and leaves.
   */
  isNameTaken(node: ReplicaNode): boolean {
    if (this.namesakeOf(node)) return true;
    for (let child = node.first; child; child = child.next) if (this.isNameTaken(child)) return true;
    return false;
  }

  /** The other node that has the name of this one. */
  namesakeOf(node: ReplicaNode): ReplicaNode | undefined {
    const latest = this.nodes.latest(node.id)!;
    if (latest === node && !node.namesake) return undefined;
    const placed = placedNamesakeOf(latest);
    return placed === node ? undefined : placed;
  }

  /** The same half as this one, if somebody has cut it off at the same time, and undone that. */
  undoneHalfOf({ id }: ReplicaNode): ReplicaNode | undefined {
    let half = this.nodes.latest(id);
    while (half && !isCutUndone(half)) half = half.namesake;
    return half;
  }

  /**
   * Of those who have made the same text at once, one is its author, but it says what others have written into theirs.
   * Where several have written, or one has undone it, both stay.
   */
  keepWritten(text: ReplicaNode): void {
    const namesake = this.namesakeOf(text);
    if (!namesake?.isText || isPlacedDeep(text) || !hasWritten(text)) return;
    const isBoth = hasWritten(namesake) || text.isUndone;
    const replaced = isBoth ? [] : namesake.texts!;
    this.#giveTexts(isBoth ? [...namesake.texts!, ...text.texts!] : text.texts!, namesake);
    this.#giveTexts(replaced, text);
  }

  /** Lets a node stay, the making of which was undone, for who has made the same one. */
  takeOver(undone: ReplicaNode, node: ReplicaNode): void {
    this.journal.write(undone, "isUndone", false);
    if (!node.isText) return;
    this.#giveTexts([...undone.texts!, ...node.texts!], undone);
    this.#giveTexts([], node);
  }

  /**
   * A node and what was joined with it for the author of a change, as far as these are apart again. Texts are found by
   * their letters.
   */
  wholesOf(node: ReplicaNode, change: TreeChange): ReplicaNode[] {
    if (node.isText) return [node];
    return [node, ...(change.joined?.get(node) ?? []).filter((other) => other.isPlaced && wasThere(other, change))];
  }

  /** All that was one node for the author of a change, who meant all of it. */
  piecesOf(node: ReplicaNode, change: TreeChange): ReplicaNode[] {
    if (node.isText) return this.nodes.texts.nodesIn(rangesOf(node, change)).filter(({ parent }) => parent);
    return this.wholesOf(node, change).flatMap((whole) => cutFrom(whole, change));
  }

  /** The nodes that have what was in a node for the author of a change. */
  #holdersOf(node: ReplicaNode, change: TreeChange): ReplicaNode[] {
    if (!node.isText) return cutFrom(node, change);
    const starts = this.nodes.texts.startsIn(rangesOf(node, change));
    // Not every copy still has what was deleted before the author joined what stands around it.
    const owners = new Set(starts.map(({ owner }) => owner!));
    return [...owners].filter((owner, index) => !index || wasThere(owner, change));
  }

  /** The first of these, and those that follow it, with nothing in between but what others have put there meanwhile. */
  chainOf(node: ReplicaNode, change: TreeChange): ReplicaNode[] {
    return this.#chainOf(this.#holdersOf(node, change), change);
  }

  /** What a text is now that was one for the author of a change, wherever others have put the pieces. */
  textsWithin(text: ReplicaNode, change: TreeChange): ReplicaNode[] {
    return this.nodes.texts.ownersWithin(rangesOf(text, change), change).filter(({ parent }) => parent);
  }

  #chainOf(holders: readonly ReplicaNode[], change: TreeChange): ReplicaNode[] {
    const chain = [holders[0]!];
    for (let { next } = chain[0]!; next && chain.length < holders.length; next = next.next) {
      if (next === holders[chain.length]) chain.push(next);
      else if (next.isKept && !isUnknownTo(change, next)) break;
    }
    return chain;
  }

  /** Where a node ends now that its author saw as one. */
  lastOf(node: ReplicaNode, change: TreeChange): ReplicaNode {
    return this.chainOf(this.wholesOf(node, change).at(-1)!, change).at(-1)!;
  }

  /**
   * The node that has the start of another one now. A half whose cut is undone begins in the midst of the first one,
   * and goes along where that is cut further in front.
   */
  holderOfStart(node: ReplicaNode): ReplicaNode {
    return isCutUndone(node) ? (firstCutOff(node)?.parent ?? endBefore(node)) : holderOf(node);
  }

  /** The node that has an end now that was that of a node for the author of a change. Nothing where the end is gone. */
  holderOfEnd(end: string, node: ReplicaNode, change: TreeChange): ReplicaNode | undefined {
    const nodes = new Set([node, ...(change.joined?.get(node) ?? [])]);
    for (const other of nodes) {
      if (!other.mergedInto && other.end === end) return other;
      for (const next of [other.mergedInto, other.rest]) if (next) nodes.add(next);
    }
    return undefined;
  }

  /** The parent and the sibling behind which something belongs. */
  findPlace(place: TreePlace, change: TreeChange): [ReplicaNode, ReplicaNode | undefined] {
    const { previous, parent, behindMark } = place;
    // What was put into an empty node still stands in front of what was cut off with that, and may be back.
    const next = place.next ?? (previous ? undefined : firstCutOff(parent));
    if (previous) {
      const moved = previous.placedBy instanceof MoveChange && !change.knows(previous.placedBy);
      if (moved && behindMark?.parent) return [behindMark.parent, behindMark.previous];
      if (next?.parent && !next.mergedInto) return [next.parent, next.previous];
      if (previous.isText) {
        const end = this.#endOfText(previous, change);
        return [end.parent!, end];
      }
      const last = this.#lastPieceOf(endOf(previous, change), change);
      this.partTexts(last.next, change);
      // What was taken back parts nothing.
      const parted = change.effect === Effect.Done ? this.partBehind(previous, change) : undefined;
      if (parted) return [parted.parent!, parted.previous];
      // What its author saw there may be a part of the one before for now, and so may what was a part of that for the
      // author.
      const parts = [previous, last, ...(change.joined?.get(previous) ?? [])];
      const holder = holderOf(last);
      // What is only there by way of another one was joined with that, maybe long ago.
      const isNamed = (part: ReplicaNode): boolean =>
        part === previous ||
        part.mergedInto === holder ||
        (parts.includes(part.mergedInto!) && isNamed(part.mergedInto!));
      const isPart = (part: ReplicaNode) => parts.includes(part) && !isCutUndone(part) && isNamed(part);
      return [last.parent!, [...partsBehind(last, [holder])].findLast(isPart) ?? last];
    }
    if (!parent.mergedInto) return [parent, undefined];
    // Others have made the same parent at once.
    const left = staying(parent);
    if (!left.mergedInto) return [left, next?.parent === left ? next.previous : left.last];
    if (next?.parent) {
      // What others have put there at once stands behind, as it does in a node of its own.
      // Not every copy still has what was deleted before the author saw it.
      const begins = (other?: ReplicaNode) =>
        other?.parent === next.parent && (other?.isWanted || other === place.next);
      const first =
        [firstLeft(parent, (child) => child === place.next), parent.beginsWith, firstCutOff(parent)].find(begins) ??
        next;
      this.partTexts(first, change);
      return [first.parent!, first.previous];
    }
    const holders = cutFrom(endBefore(parent), change).filter(({ isPlaced }) => isPlaced);
    // What others have put into an empty node, or joined behind it, still stands behind what belongs into that.
    const joined = holderOf(parent);
    for (let node: ReplicaNode | undefined = parent; node && !node.isKept; node = node.next) {
      const first = node.joinedContent && firstJoined(node, change);
      if (first?.parent !== joined || holderOf(node) !== joined || change.knows(node.joinedBy!)) continue;
      this.partTexts(first, change);
      return [first.parent!, first.previous];
    }
    const holder = holders.at(-1)!;
    return [holder, holder.last];
  }

  /**
   * The last node in which a text is that the author of a change saw as one, and behind that what is a part of it for
   * now. Others may have deleted its paragraph: what is new there still stands behind all that is written between the
   * letters.
   */
  #endOfText(text: ReplicaNode, change: TreeChange): ReplicaNode {
    const { texts } = this.nodes;
    const ranges = rangesOf(text, change);
    const starts = texts.startsIn(ranges);
    this.#partJoined(texts.joinedBehindAll(ranges, starts.at(-1)!), change);
    // Not every copy still has what was deleted before its author joined what stands around it.
    const last = starts.findLast(({ owner }, index) => !index || wasSeen(owner!, change))!.owner!;
    let end = last;
    let { next } = end;
    if (!next || next.isKept) return end;
    const isThere = (part: ReplicaNode) => holderOf(part) === last || wasThere(holderOf(part), change);
    const parts = texts.nodesIn(ranges).filter(isThere);
    for (; next && !next.isKept; next = next.next) if (parts.includes(next)) end = next;
    return end;
  }

  /** Where a node ends that isn't a text, though others have cut its parent in two between the pieces meanwhile. */
  #lastPieceOf(node: ReplicaNode, change: TreeChange): ReplicaNode {
    let last = this.lastOf(node, change);
    const pieces = this.piecesOf(node, change);
    for (let index = pieces.indexOf(last); index >= 0; index = pieces.indexOf(last)) {
      const next = pieces[index + 1];
      if (!next?.isKept || !next.parent?.cutBy || change.knows(next.parent.cutBy)) break;
      let before = next.previous;
      while (before && (!before.isKept || isUnknownTo(change, before))) before = before.previous;
      if (before) break;
      last = this.#chainOf(pieces.slice(index + 1), change).at(-1)!;
    }
    return last;
  }

  /**
   * Puts nodes beside each other into a place. At the start of a node that was joined with another one, they are a part
   * of that.
   */
  put(
    nodes: readonly ReplicaNode[],
    place: TreePlace,
    change: TreeChange,
    at: readonly [ReplicaNode, ReplicaNode | undefined] = this.findPlace(place, change),
  ): void {
    const [parent, previous] = at;
    const { joinedContent } = place.parent;
    const isJoined = !place.previous && joinedContent !== undefined;
    for (const [index, node] of nodes.entries()) {
      this.link(node, parent, nodes[index - 1] ?? previous);
      this.journal.write(node, "placedBy", isJoined ? undefined : change);
    }
    if (isJoined) this.journal.write(place.parent, "joinedContent", [...nodes, ...joinedContent]);
    else if (!place.previous && place.parent.mergedInto) this.journal.write(place.parent, "beginsWith", nodes[0]);
  }

  link(node: ReplicaNode, parent: ReplicaNode, previous: ReplicaNode | undefined): void {
    const { journal } = this;
    const next = previous ? previous.next : parent.first;
    journal.write(node, "parent", parent);
    journal.write(node, "previous", previous);
    journal.write(node, "next", next);
    if (previous) journal.write(previous, "next", node);
    else journal.write(parent, "first", node);
    if (next) journal.write(next, "previous", node);
    else journal.write(parent, "last", node);
  }

  unlink(node: ReplicaNode): void {
    const { journal } = this;
    const { parent, previous, next } = node;
    if (!parent) return;
    if (previous) journal.write(previous, "next", next);
    else journal.write(parent, "first", next);
    if (next) journal.write(next, "previous", previous);
    else journal.write(parent, "last", previous);
    journal.write(node, "parent", undefined);
    journal.write(node, "previous", undefined);
    journal.write(node, "next", undefined);
  }

  /** Moves a child, and all behind it, to the end of another parent. */
  moveRest(first: ReplicaNode | undefined, to: ReplicaNode): void {
    if (!first) return;
    const { journal } = this;
    const from = first.parent!;
    const [last, before] = [from.last, first.previous];
    journal.write(from, "last", before);
    if (before) journal.write(before, "next", undefined);
    else journal.write(from, "first", undefined);
    journal.write(first, "previous", to.last);
    if (to.last) journal.write(to.last, "next", first);
    else journal.write(to, "first", first);
    journal.write(to, "last", last);
    for (let node: ReplicaNode | undefined = first; node; node = node.next) journal.write(node, "parent", to);
  }

  /**
   * Gives a node the text behind a cut, but not what others have joined with that, unknown to the author of the change
   * that cuts.
   */
  takeText(cut: TextCut, node: ReplicaNode, change: TreeChange): void {
    this.#partJoined(this.nodes.texts.joinedBehind(cut.item), change);
    const start = startOf(cut.item);
    const holder = start.owner!;
    const index = holder.texts!.indexOf(start) + 1;
    const rest = holder.texts!.slice(index);
    this.journal.write(holder, "texts", holder.texts!.slice(0, index));
    this.#passTexts([cut, ...rest], holder, node);
  }

  joinTexts(node: ReplicaNode, next: ReplicaNode): void {
    const [first, ...rest] = next.texts!;
    // A cut between two pieces that follow each other is healed.
    const isHealed = startBefore(first!) === node.texts!.at(-1);
    if (isHealed) this.journal.write(first!, "owner", undefined);
    this.journal.write(next, "texts", []);
    this.journal.write(next, "joinedAt", first);
    this.#giveTexts([...node.texts!, ...(isHealed ? rest : [first!, ...rest])], node);
  }

  /** Puts a node that was a part of another one right behind that, unless nothing stands between them. */
  keepBehind(node: ReplicaNode, holder: ReplicaNode): void {
    if (this.isBeside(node, holder)) return;
    this.unlink(node);
    this.link(node, holder.parent!, holder);
  }

  /**
   * Whether a node follows another one, with nothing in between but what is gone or a part of others. What was cut off
   * from the node stands behind it, also where somebody has deleted that: others may have written there.
   */
  isBeside(node: ReplicaNode, holder: ReplicaNode): boolean {
    let { next } = holder;
    while (next && next !== node && !next.isKept && !(next.isPlaced && isPieceOf(next, node))) next = next.next;
    return next === node;
  }

  /**
   * Gives texts back what they had before they were joined with others, unknown to the author of a change. What stands
   * in front of something that the author saw in the text is a part of it now.
   */
  #partJoined(joined: readonly ReplicaNode[], change: TreeChange): void {
    if (joined.every(({ joinedBy }) => change.knows(joinedBy!))) return;
    const seen = [...(change.texts?.values() ?? [])].flatMap((ranges) => this.nodes.texts.nodesIn(ranges));
    const behind = joined.slice(joined.findLastIndex((node) => seen.includes(node)) + 1);
    for (const node of behind.reverse()) {
      // What was joined with one of them first stays a part of that.
      if (!behind.includes(node.mergedInto!) && !change.knows(node.joinedBy!)) this.#partText(node, node.joinedAt!);
    }
  }

  /**
   * Gives the texts from a place on back what they had before they were joined with the one in front of it: the author
   * of a change, who didn't know of that, has put something there.
   */
  partTexts(first: ReplicaNode | undefined, change: TreeChange): void {
    const { texts } = this.nodes;
    const joined: ReplicaNode[] = [];
    const behind = new Set<ReplicaNode>();
    for (let node = first; node && !node.isKept; node = node.next) {
      behind.add(node);
      if (node.joinedAt && !behind.has(holderOf(node))) joined.push(node);
    }
    // They may stand in another order than their letters.
    const inOrder = [...new Set(joined.map(holderOf))].flatMap((holder) => texts.nodesIn(texts.rangesOf(holder)));
    this.#partJoined(
      inOrder.filter((node) => joined.includes(node)),
      change,
    );
  }

  #partText(node: ReplicaNode, first: TextStart): void {
    const isHealed = !first.owner;
    const start = isHealed ? startOf(first.item) : first;
    const holder = start.owner!;
    const texts = holder.texts!;
    const index = texts.indexOf(start) + Number(isHealed);
    const rest = texts.slice(index);
    this.journal.write(holder, "texts", texts.slice(0, index));
    this.#passTexts(isHealed ? [first, ...rest] : rest, holder, node);
    for (const key of ["mergedInto", "joinedAt"] as const) this.journal.write(node, key, undefined);
    this.keepBehind(node, holder);
  }

  /**
   * Parts what others have joined with a whole behind its end, unknown to the author of a change, who puts something
   * there. What was cut off from the whole meanwhile, and joined with it again, has always been a part of it for the
   * author. Returns the node that begins there again.
   */
  partBehind(
    whole: ReplicaNode,
    change: TreeChange,
    last = whole,
    parts = (_join: JoinChange) => true,
  ): ReplicaNode | undefined {
    const pieces = [whole, ...this.piecesOf(whole, change)];
    const holders = new Set(pieces.map(holderOf));
    for (let { next: node } = last; node && (!node.isKept || isUnknownTo(change, node)); node = node.next) {
      const isJoined =
        node.isWanted && node.joinedContent && holders.has(firstJoined(node, change)?.parent ?? endBefore(node));
      const join = node.joinedBy!;
      // Its author may have joined them, too.
      if (!isJoined || pieces.includes(node) || change.knows(join) || change.joined?.get(whole)?.includes(node))
        continue;
      if (!parts(join)) return undefined;
      this.partNode(node, change);
      return node;
    }
    return undefined;
  }

  /** Parts what others have joined over a deleted node, unknown to the author of a change, who writes there. */
  partAround(deleted: ReplicaNode, change: TreeChange): void {
    if (deleted.isKept || !deleted.isPlaced) return;
    // Others may have deleted all that they have joined.
    const isJoined = (node: ReplicaNode) => !joinedBehind(deleted, node).next().done;
    let { previous } = deleted;
    while (previous && !previous.isKept && !isJoined(previous)) previous = previous.previous;
    if (!previous) return;
    this.partBehind(previous, change, deleted);
    // What others write into a deleted paragraph behind it stays there, too.
    for (const node of [...joinedBehind(deleted, previous)].reverse()) {
      // Only paragraphs and the like come apart. Texts go along with their letters.
      if (!node.joinedContent) continue;
      if (node.isWanted || change.knows(node.joinedBy!)) break;
      this.partNode(node, change);
    }
  }

  /**
   * Gives a node that was joined with the one before it back what it had, and what was joined with it since, unless
   * that has gone elsewhere.
   */
  partNode(node: ReplicaNode, change: TreeChange): void {
    const joined = holderOf(node);
    let first = firstJoined(node, change);
    // What was joined with it before is a part of what it had, and not every copy still knows that.
    for (const next of joinedBehind(node, joined)) {
      if (next.joinedBy!.compareTo(node.joinedBy!) >= 0) first ??= firstJoined(next, change);
    }
    const holder = first?.parent ?? endBefore(node);
    if (first) {
      this.partTexts(first, change);
      this.moveRest(first, node);
    }
    for (const key of ["mergedInto", "joinedBy", "joinedContent"] as const) this.journal.write(node, key, undefined);
    this.takeJoined(node, joined);
    // The end is back where it was if a node behind this one, joined by the same change, was parted first.
    if (holder.end !== node.lostEnd!.name) {
      this.properties.giveEnd(node, this.properties.endOf(holder));
      this.properties.giveEnd(holder, node.lostEnd!);
    }
    this.keepBehind(node, holder);
    // Who has deleted both has deleted this one, too.
    const deletions = holder.deletedBy.filter((by) => by.nodes.includes(node) && !node.deletedBy.includes(by));
    if (deletions.length) this.journal.write(node, "deletedBy", [...node.deletedBy, ...deletions]);
  }

  /**
   * Lets nodes be a part of the one behind which they stand. They were joined with another one, of which that was a
   * part.
   */
  takeJoined(node: ReplicaNode, from: ReplicaNode): void {
    for (const next of joinedBehind(node, from)) this.journal.write(next, "mergedInto", node);
  }

  /** What was joined with a text goes along with the pieces of it that another one gets. */
  #passTexts(texts: readonly TextStart[], from: ReplicaNode, to: ReplicaNode): void {
    const homes = new Set(texts.flatMap((start) => [start, ...cutsBehind(start.item)]).map(({ home }) => home));
    for (const home of homes) {
      if (!home?.mergedInto || home === to || holderOf(home) !== from) continue;
      // One that was joined by way of another one stays a part of that if both go along.
      if (!homes.has(home.mergedInto)) this.journal.write(home, "mergedInto", to);
    }
    this.#giveTexts(texts, to);
  }

  #giveTexts(texts: readonly TextStart[], node: ReplicaNode): void {
    for (const start of texts) this.journal.write(start, "owner", node);
    this.journal.write(node, "texts", texts);
  }
}

/** Where a text was for the author of a change. Nothing where that names another one with which it was joined. */
function rangesOf(text: ReplicaNode, change: TreeChange): readonly TextRange[] {
  return change.texts?.get(text) ?? [];
}

/** Whether the author of a change saw a node, which its own event may have deleted to put something in its place. */
function wasSeen({ isUndone, deletedBy }: ReplicaNode, change: TreeChange): boolean {
  return !isUndone && deletedBy.every((by) => !change.knows(by) || eventOf(by.opId) === eventOf(change.opId));
}

/** What began a node, the cut of which was undone, unless it was moved since. */
function firstCutOff(node: ReplicaNode): ReplicaNode | undefined {
  const { cutBy } = node;
  if (!isCutUndone(node) || !(cutBy instanceof SplitChange)) return undefined;
  const { next } = cutBy;
  return next?.placedBy && next.placedBy.compareTo(cutBy) > 0 ? undefined : next;
}

/** Whether somebody has written into what a text has now. */
function hasWritten({ texts }: ReplicaNode): boolean {
  return texts!.some(({ home }) => home?.isWritten);
}

function startBefore({ item }: TextStart): TextStart | undefined {
  return item.value ? startOf(item) : undefined;
}
