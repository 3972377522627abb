import { eventIdOf } from "../events/eventIds.ts";
import type { JoinChange } from "./JoinChange.ts";
import type { Journal } from "./Journal.ts";
import {
  currentPartsOf,
  endHolderOf,
  endNodeOf,
  existedFor,
  firstJoinedChild,
  firstRemainingChild,
  isUnknownTo,
  nodesJoinedAfter,
  partsAfter,
} from "./joinedNodes.ts";
import { MoveChange } from "./MoveChange.ts";
import type { NodeStore } from "./NodeStore.ts";
import { isPieceOf } from "./nodesAround.ts";
import type { PropertyEditor } from "./PropertyEditor.ts";
import { holderOf, isPlacedInTree, placedNamesakeOf, type ReplicaNode, remainingNodeOf } from "./ReplicaNode.ts";
import { isSplitUndone } from "./SplitChange.ts";
import { SplitParentChange } from "./SplitParentChange.ts";
import { textStartOf } from "./TextRoot.ts";
import type { TextSplit } from "./TextSplit.ts";
import type { TextRange, TextStart } from "./TextStart.ts";
import { Effect, type TreeChange } from "./TreeChange.ts";
import { hasRestorableItemAfter, splitsAfter } from "./textPieces.ts";

/** The position of a node as its author saw it: after a sibling, or before all children of a parent. */
export interface TreePosition {
  readonly previous: ReplicaNode | undefined;
  readonly parent: ReplicaNode;
  /**
   * The first child that existed, in case the parent has no children of its own left; or the text before which the node
   * belongs.
   */
  readonly next: ReplicaNode | undefined;
  /**
   * The node after `previous`, if `previous` is a marker. Other users may move the marker together with the text that
   * it marks, but not this node.
   */
  readonly behindMark?: ReplicaNode | undefined;
}

/** The edits that changes make to the tree. All of them go through the journal, so that they can be reverted. */
export class TreeEditor {
  constructor(
    readonly journal: Journal,
    private readonly nodes: NodeStore,
    readonly properties: PropertyEditor,
  ) {}

  /** Whether a node has content that some event may show again. */
  hasRestorableContent(node: ReplicaNode): boolean {
    if (node.isText)
      return node.texts ? node.texts.some(({ item }) => hasRestorableItemAfter(item)) : Boolean(node.meta.text);
    if (!node.isTree) return node.isKept && !node.meta.isMark;
    for (let child = node.first; child; child = child.next) if (this.hasRestorableContent(child)) return true;
    return false;
  }

  /**
   * Whether another node has the id of a new node, or of a node in it. The later of two events loses, except for texts
   * and leaves.
   */
  isNameTaken(node: ReplicaNode): boolean {
    if (this.namesakeOf(node)) return true;
    for (let child = node.first; child; child = child.next) if (this.isNameTaken(child)) return true;
    return false;
  }

  /** The other node that has the id of this one. */
  namesakeOf(node: ReplicaNode): ReplicaNode | undefined {
    const latest = this.nodes.latest(node.id)!;
    if (latest === node && !node.namesake) return undefined;
    const placed = placedNamesakeOf(latest);
    return placed === node ? undefined : placed;
  }

  /** The half with the same id that another user has split off concurrently, and whose split was undone. */
  undoneHalfOf({ id }: ReplicaNode): ReplicaNode | undefined {
    let half = this.nodes.latest(id);
    while (half && !isSplitUndone(half)) half = half.namesake;
    return half;
  }

  /**
   * If several users have created the same text concurrently, only one copy is kept. It gets the text that another user
   * has typed into theirs. If several have typed, or one has undone the creation, both copies are kept.
   */
  keepTypedText(text: ReplicaNode): void {
    const namesake = this.namesakeOf(text);
    if (!namesake?.isText || isPlacedInTree(text) || !hasWritten(text)) return;
    const isBoth = hasWritten(namesake) || text.isUndone;
    const replaced = isBoth ? [] : namesake.texts!;
    this.#setTexts(isBoth ? [...namesake.texts!, ...text.texts!] : text.texts!, namesake);
    this.#setTexts(replaced, text);
  }

  /** Keeps a node whose creation was undone, because another user has created the same node. */
  keepUndone(undone: ReplicaNode, node: ReplicaNode): void {
    this.journal.write(undone, "isUndone", false);
    if (!node.isText) return;
    this.#setTexts([...undone.texts!, ...node.texts!], undone);
    this.#setTexts([], node);
  }

  /**
   * A node, and those nodes that the author of a change saw joined with it and that are separate now. Texts are found
   * by their characters instead.
   */
  wholeNodesOf(node: ReplicaNode, change: TreeChange): ReplicaNode[] {
    if (node.isText) return [node];
    return [node, ...(change.joined?.get(node) ?? []).filter((other) => other.isPlaced && existedFor(other, change))];
  }

  /** All current parts of a node that the author of a change saw as a whole. */
  partsOf(node: ReplicaNode, change: TreeChange): ReplicaNode[] {
    if (node.isText) return this.nodes.texts.nodesIn(rangesOf(node, change)).filter(({ parent }) => parent);
    return this.wholeNodesOf(node, change).flatMap((whole) => currentPartsOf(whole, change));
  }

  /** The nodes that now have the content that a node had for the author of a change. */
  #holdersOf(node: ReplicaNode, change: TreeChange): ReplicaNode[] {
    if (!node.isText) return currentPartsOf(node, change);
    const starts = this.nodes.texts.startsIn(rangesOf(node, change));
    // Some replicas have already forgotten nodes that were deleted before the author joined the nodes around them.
    const owners = new Set(starts.map(({ owner }) => owner!));
    return [...owners].filter((owner, index) => !index || existedFor(owner, change));
  }

  /**
   * The nodes that now have the content of `node`, up to the first node between them that isn't a concurrent insertion.
   */
  consecutivePartsOf(node: ReplicaNode, change: TreeChange): ReplicaNode[] {
    return this.#chainOf(this.#holdersOf(node, change), change);
  }

  /** The texts, wherever they were moved, that together contain a text as the author of a change saw it. */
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

  /**
   * For a node that the author of a change saw as a whole: the last of its current parts that are still consecutive.
   */
  lastPartOf(node: ReplicaNode, change: TreeChange): ReplicaNode {
    return this.consecutivePartsOf(this.wholeNodesOf(node, change).at(-1)!, change).at(-1)!;
  }

  /**
   * The node that now contains the start of another one. A half whose split is undone starts inside the first half, and
   * moves along if the first half is split further to the front.
   */
  holderOfStart(node: ReplicaNode): ReplicaNode {
    return isSplitUndone(node) ? (firstCutOff(node)?.parent ?? endHolderOf(node)) : holderOf(node);
  }

  /**
   * The node that now has the end that `node` had for the author of a change, or `undefined` if that end no longer
   * exists.
   */
  holderOfEnd(end: string, node: ReplicaNode, change: TreeChange): ReplicaNode | undefined {
    const nodes = new Set([node, ...(change.joined?.get(node) ?? [])]);
    for (const other of nodes) {
      if (!other.mergedInto && other.end === end) return other;
      for (const next of [other.mergedInto, other.rest]) if (next) nodes.add(next);
    }
    return undefined;
  }

  /** The parent and the previous sibling for a node that is put at `place`. */
  findPosition(place: TreePosition, change: TreeChange): [ReplicaNode, ReplicaNode | undefined] {
    const { previous, parent, behindMark } = place;
    // Content that was put into an empty node stays before the content that was split off with it, and which may be
    // back.
    const next = place.next ?? (previous ? undefined : firstCutOff(parent));
    if (previous) {
      const moved = previous.placedBy instanceof MoveChange && !change.knows(previous.placedBy);
      if (moved && behindMark?.parent) return [behindMark.parent, behindMark.previous];
      if (next?.parent && !next.mergedInto) return [next.parent, next.previous];
      if (previous.isText) {
        const end = this.#endOfText(previous, change);
        return [end.parent!, end];
      }
      const last = this.#lastPieceOf(endNodeOf(previous, change), change);
      this.separateTexts(last.next, change);
      // An undone change doesn't separate nodes.
      const parted = change.effect === Effect.Done ? this.separateAfter(previous, change) : undefined;
      if (parted) return [parted.parent!, parted.previous];
      // Nodes that the author saw there may now be part of the previous node, and the other way round.
      const parts = [previous, last, ...(change.joined?.get(previous) ?? [])];
      const holder = holderOf(last);
      // A node that is only part of the holder through another node was joined with that node, maybe long ago.
      const isNamed = (part: ReplicaNode): boolean =>
        part === previous ||
        part.mergedInto === holder ||
        (parts.includes(part.mergedInto!) && isNamed(part.mergedInto!));
      const isPart = (part: ReplicaNode) => parts.includes(part) && !isSplitUndone(part) && isNamed(part);
      return [last.parent!, [...partsAfter(last, [holder])].findLast(isPart) ?? last];
    }
    if (!parent.mergedInto) return [parent, undefined];
    // Other users have created the same parent concurrently.
    const left = remainingNodeOf(parent);
    if (!left.mergedInto) return [left, next?.parent === left ? next.previous : left.last];
    if (next?.parent) {
      // Concurrent insertions stay after this one, as in a node that wasn't created twice. Some replicas have already
      // forgotten nodes that were deleted before the author saw the parent.
      const begins = (other?: ReplicaNode) =>
        other?.parent === next.parent && (other?.isWanted || other === place.next);
      const first =
        [firstRemainingChild(parent, (child) => child === place.next), parent.beginsWith, firstCutOff(parent)].find(
          begins,
        ) ?? next;
      this.separateTexts(first, change);
      return [first.parent!, first.previous];
    }
    const holders = currentPartsOf(endHolderOf(parent), change).filter(({ isPlaced }) => isPlaced);
    // Concurrent content in an empty node, or joined after it, stays after the content of that node.
    const joined = holderOf(parent);
    for (let node: ReplicaNode | undefined = parent; node && !node.isKept; node = node.next) {
      const first = node.joinedContent && firstJoinedChild(node, change);
      if (first?.parent !== joined || holderOf(node) !== joined || change.knows(node.joinedBy!)) continue;
      this.separateTexts(first, change);
      return [first.parent!, first.previous];
    }
    const holder = holders.at(-1)!;
    return [holder, holder.last];
  }

  /**
   * The last node with a part of a text, as the author of a change saw it, or the last node after it that is part of it
   * now. New content goes after everything between the characters, even if another user has deleted the paragraph.
   */
  #endOfText(text: ReplicaNode, change: TreeChange): ReplicaNode {
    const { texts } = this.nodes;
    const ranges = rangesOf(text, change);
    const starts = texts.startsIn(ranges);
    this.#separateJoined(texts.nodesJoinedAfterRanges(ranges, starts.at(-1)!), change);
    // Some replicas have already forgotten nodes that were deleted before their author joined the nodes around them.
    const last = starts.findLast(({ owner }, index) => !index || wasSeen(owner!, change))!.owner!;
    let end = last;
    let { next } = end;
    if (!next || next.isKept) return end;
    const isThere = (part: ReplicaNode) => holderOf(part) === last || existedFor(holderOf(part), change);
    const parts = texts.nodesIn(ranges).filter(isThere);
    for (; next && !next.isKept; next = next.next) if (parts.includes(next)) end = next;
    return end;
  }

  /** The last part of a node that isn't a text, even if its parent was concurrently split between the parts. */
  #lastPieceOf(node: ReplicaNode, change: TreeChange): ReplicaNode {
    let last = this.lastPartOf(node, change);
    const pieces = this.partsOf(node, change);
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
   * Puts consecutive nodes at a position. At the start of a node that was joined with another one, they become part of
   * the joined node.
   */
  put(
    nodes: readonly ReplicaNode[],
    place: TreePosition,
    change: TreeChange,
    at: readonly [ReplicaNode, ReplicaNode | undefined] = this.findPosition(place, change),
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

  /** Moves a child and all its next siblings to the end of another parent. */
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

  /** Gives a node the text after a split, but not text that was concurrently joined with it. */
  moveTextAfterSplit(cut: TextSplit, node: ReplicaNode, change: TreeChange): void {
    this.#separateJoined(this.nodes.texts.nodesJoinedAfter(cut.item), change);
    const start = textStartOf(cut.item);
    const holder = start.owner!;
    const index = holder.texts!.indexOf(start) + 1;
    const rest = holder.texts!.slice(index);
    this.journal.write(holder, "texts", holder.texts!.slice(0, index));
    this.#passTexts([cut, ...rest], holder, node);
  }

  joinTexts(node: ReplicaNode, next: ReplicaNode): void {
    const [first, ...rest] = next.texts!;
    // Removes the split between two pieces that are adjacent in the sequence.
    const isHealed = startBefore(first!) === node.texts!.at(-1);
    if (isHealed) this.journal.write(first!, "owner", undefined);
    this.journal.write(next, "texts", []);
    this.journal.write(next, "joinedAt", first);
    this.#setTexts([...node.texts!, ...(isHealed ? rest : [first!, ...rest])], node);
  }

  /** Puts a separated node directly after `holder`, unless there is already nothing between the two. */
  putAfter(node: ReplicaNode, holder: ReplicaNode): void {
    if (this.isDirectlyAfter(node, holder)) return;
    this.unlink(node);
    this.link(node, holder.parent!, holder);
  }

  /**
   * Whether there are only deleted or joined nodes between `holder` and a node after it. Other parts of the node count
   * as content even if they are deleted, because other users may have written there.
   */
  isDirectlyAfter(node: ReplicaNode, holder: ReplicaNode): boolean {
    let { next } = holder;
    while (next && next !== node && !next.isKept && !(next.isPlaced && isPieceOf(next, node))) next = next.next;
    return next === node;
  }

  /**
   * Separates texts that were joined concurrently with `change`. Text before something that the author saw in the text
   * stays part of it.
   */
  #separateJoined(joined: readonly ReplicaNode[], change: TreeChange): void {
    if (joined.every(({ joinedBy }) => change.knows(joinedBy!))) return;
    const seen = [...(change.texts?.values() ?? [])].flatMap((ranges) => this.nodes.texts.nodesIn(ranges));
    const behind = joined.slice(joined.findLastIndex((node) => seen.includes(node)) + 1);
    for (const node of behind.reverse()) {
      // If the text was first joined with another text of `behind`, it stays part of that one.
      if (!behind.includes(node.mergedInto!) && !change.knows(node.joinedBy!)) this.#separateText(node, node.joinedAt!);
    }
  }

  /**
   * Separates the texts from `first` on from the text before them, if they were joined concurrently with `change`,
   * which puts a node between them.
   */
  separateTexts(first: ReplicaNode | undefined, change: TreeChange): void {
    const { texts } = this.nodes;
    const joined: ReplicaNode[] = [];
    const behind = new Set<ReplicaNode>();
    for (let node = first; node && !node.isKept; node = node.next) {
      behind.add(node);
      if (node.joinedAt && !behind.has(holderOf(node))) joined.push(node);
    }
    // The order of the nodes may differ from that of their characters.
    const inOrder = [...new Set(joined.map(holderOf))].flatMap((holder) => texts.nodesIn(texts.rangesOf(holder)));
    this.#separateJoined(
      inOrder.filter((node) => joined.includes(node)),
      change,
    );
  }

  #separateText(node: ReplicaNode, first: TextStart): void {
    const isHealed = !first.owner;
    const start = isHealed ? textStartOf(first.item) : first;
    const holder = start.owner!;
    const texts = holder.texts!;
    const index = texts.indexOf(start) + Number(isHealed);
    const rest = texts.slice(index);
    this.journal.write(holder, "texts", texts.slice(0, index));
    this.#passTexts(isHealed ? [first, ...rest] : rest, holder, node);
    for (const key of ["mergedInto", "joinedAt"] as const) this.journal.write(node, key, undefined);
    this.putAfter(node, holder);
  }

  /**
   * Separates a node that was concurrently joined at the end of `whole`, because `change` puts something there. Doesn't
   * separate a node that was split off from `whole` and joined again: for the author, it has always been part of
   * `whole`. Returns the separated node.
   */
  separateAfter(
    whole: ReplicaNode,
    change: TreeChange,
    last = whole,
    parts = (_join: JoinChange) => true,
  ): ReplicaNode | undefined {
    const pieces = [whole, ...this.partsOf(whole, change)];
    const holders = new Set(pieces.map(holderOf));
    for (let { next: node } = last; node && (!node.isKept || isUnknownTo(change, node)); node = node.next) {
      const isJoined =
        node.isWanted && node.joinedContent && holders.has(firstJoinedChild(node, change)?.parent ?? endHolderOf(node));
      const join = node.joinedBy!;
      // Keeps joins that the author of the change has received or has also made.
      if (!isJoined || pieces.includes(node) || change.knows(join) || change.joined?.get(whole)?.includes(node))
        continue;
      if (!parts(join)) return undefined;
      this.separateNode(node, change);
      return node;
    }
    return undefined;
  }

  /**
   * Separates nodes that were joined across a deleted node, concurrently with `change`, which writes into the deleted
   * node.
   */
  separateAcross(deleted: ReplicaNode, change: TreeChange): void {
    if (deleted.isKept || !deleted.isPlaced) return;
    // Other users may have deleted everything that they have joined.
    const isJoined = (node: ReplicaNode) => !nodesJoinedAfter(deleted, node).next().done;
    let { previous } = deleted;
    while (previous && !previous.isKept && !isJoined(previous)) previous = previous.previous;
    if (!previous) return;
    this.separateAfter(previous, change, deleted);
    // Concurrent text in a deleted paragraph after this node also keeps its position.
    for (const node of [...nodesJoinedAfter(deleted, previous)].reverse()) {
      // Only nodes with children, such as paragraphs, are separated. Texts move with their characters.
      if (!node.joinedContent) continue;
      if (node.isWanted || change.knows(node.joinedBy!)) break;
      this.separateNode(node, change);
    }
  }

  /**
   * Separates a node from the previous one. Moves back its content and everything joined with it since, unless that was
   * moved elsewhere.
   */
  separateNode(node: ReplicaNode, change: TreeChange): void {
    const joined = holderOf(node);
    let first = firstJoinedChild(node, change);
    // Ignores nodes that were joined with this one earlier: they are part of its content, and some replicas have
    // already forgotten them.
    for (const next of nodesJoinedAfter(node, joined)) {
      if (next.joinedBy!.compareTo(node.joinedBy!) >= 0) first ??= firstJoinedChild(next, change);
    }
    const holder = first?.parent ?? endHolderOf(node);
    if (first) {
      this.separateTexts(first, change);
      this.moveRest(first, node);
    }
    for (const key of ["mergedInto", "joinedBy", "joinedContent"] as const) this.journal.write(node, key, undefined);
    this.passJoinedNodes(node, joined);
    // The end is already back if a later node that was joined by the same change was separated first.
    if (holder.end !== node.lostEnd!.name) {
      this.properties.setEnd(node, this.properties.endOf(holder));
      this.properties.setEnd(holder, node.lostEnd!);
    }
    this.putAfter(node, holder);
    // A deletion of both nodes also applies to the separated one.
    const deletions = holder.deletedBy.filter((by) => by.nodes.includes(node) && !node.deletedBy.includes(by));
    if (deletions.length) this.journal.write(node, "deletedBy", [...node.deletedBy, ...deletions]);
  }

  /** Makes the joined nodes after `node` a part of it. Until now, they were part of `from`. */
  passJoinedNodes(node: ReplicaNode, from: ReplicaNode): void {
    for (const next of nodesJoinedAfter(node, from)) this.journal.write(next, "mergedInto", node);
  }

  /** Passes pieces of a text to another node, together with the nodes that were joined with these pieces. */
  #passTexts(texts: readonly TextStart[], from: ReplicaNode, to: ReplicaNode): void {
    const homes = new Set(texts.flatMap((start) => [start, ...splitsAfter(start.item)]).map(({ home }) => home));
    for (const home of homes) {
      if (!home?.mergedInto || home === to || holderOf(home) !== from) continue;
      // A node that was joined through another node stays part of that node if both are passed on.
      if (!homes.has(home.mergedInto)) this.journal.write(home, "mergedInto", to);
    }
    this.#setTexts(texts, to);
  }

  #setTexts(texts: readonly TextStart[], node: ReplicaNode): void {
    for (const start of texts) this.journal.write(start, "owner", node);
    this.journal.write(node, "texts", texts);
  }
}

/**
 * The ranges of a text as the author of a change saw them. Empty if the change names another text with which this one
 * was joined.
 */
function rangesOf(text: ReplicaNode, change: TreeChange): readonly TextRange[] {
  return change.texts?.get(text) ?? [];
}

/** Whether the author of a change saw a node. The author's own event may have deleted the node to replace it. */
function wasSeen({ isUndone, deletedBy }: ReplicaNode, change: TreeChange): boolean {
  return !isUndone && deletedBy.every((by) => !change.knows(by) || eventIdOf(by.opId) === eventIdOf(change.opId));
}

/**
 * The first child that a node had when it was split off, if that split was undone and the child hasn't been moved
 * since.
 */
function firstCutOff(node: ReplicaNode): ReplicaNode | undefined {
  const { cutBy } = node;
  if (!isSplitUndone(node) || !(cutBy instanceof SplitParentChange)) return undefined;
  const { next } = cutBy;
  return next?.placedBy && next.placedBy.compareTo(cutBy) > 0 ? undefined : next;
}

/** Whether a user has typed into a text since it was created. */
function hasWritten({ texts }: ReplicaNode): boolean {
  return texts!.some(({ home }) => home?.isWritten);
}

function startBefore({ item }: TextStart): TextStart | undefined {
  return item.value ? textStartOf(item) : undefined;
}
