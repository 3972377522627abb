import { type CutChange, isCutUndone } from "./CutChange.ts";
import type { JoinChange } from "./JoinChange.ts";
import { originOf } from "./nodesAround.ts";
import { holderOf, type ReplicaNode } from "./ReplicaNode.ts";
import { Effect, type TreeChange } from "./TreeChange.ts";

/**
 * The node that ends where another one does for the author of a change. That one may have been joined with the one
 * before it, unknown to the author, who has cut it: what they put between the halves belongs in front of the second
 * half.
 */
export function endOf(node: ReplicaNode, change: TreeChange): ReplicaNode {
  const { joinedBy } = node;
  // The cut was made in whichever node had the content then, and that one may have been joined with others since.
  for (let holder = node.mergedInto; holder; holder = holder.mergedInto) {
    let last = holder;
    for (let { rest } = holder; rest; rest = rest.rest) {
      // What was cut off before the node was joined still stands behind the node itself.
      if (rest === node && joinedBy) break;
      const isLater = !joinedBy || rest.cutBy!.compareTo(joinedBy) > 0;
      if (isLater && rest.cutBy!.whole === node && change.knows(rest.cutBy!)) return last;
      if (!rest.mergedInto) last = rest;
    }
  }
  return node;
}

/**
 * The node at the end of which one belongs that had nothing in it when its cut was undone, or when it was joined with
 * the one before. That may itself have been cut in two since.
 */
export function endBefore(node: ReplicaNode): ReplicaNode {
  const holder = holderOf(node);
  let last = holder;
  for (let { rest } = holder; rest; { rest } = rest) {
    if (rest === node || rest.cutBy!.whole === node || (node.joinedBy && standsBehind(rest, node))) return last;
    // A piece that was deleted may be gone for good, and what was cut off before isn't one.
    if (rest.isPlaced && (!node.joinedBy || isCutFrom(rest, holder, node.joinedBy))) last = rest;
  }
  return node.joinedBy ? last : holder;
}

/** Whether a node was cut off from another one after a change. */
export function isCutFrom(piece: ReplicaNode, holder: ReplicaNode, change: TreeChange | undefined): boolean {
  // Two nodes can each have been cut off from what the other one has now.
  const seen = new Set<ReplicaNode>();
  for (let node = piece; node !== holder; node = holderOf(node.cutBy.whole)) {
    if (!change || !node.cutBy || node.cutBy.compareTo(change) < 0 || seen.has(node)) return false;
    seen.add(node);
  }
  return true;
}

function standsBehind(node: ReplicaNode, { next }: ReplicaNode): boolean {
  for (let other = next; other; other = other.next) if (other === node) return true;
  return false;
}

/**
 * The last of the nodes joined with another one that begin in front of what a change cuts off from that. The one that
 * the author has cut does so in any case. One that begins where this does stands in front of the cut, too, if the
 * author of that doesn't know it. No other one counts that stands behind a deleted node, as not every copy still has
 * it.
 */
export function lastJoined(holder: ReplicaNode, cut: CutChange, cutOff: ReplicaNode | undefined): ReplicaNode {
  const isBefore = (node: ReplicaNode) =>
    node === cut.whole ||
    firstLeft(node, (child) => wasThere(child, cut))?.parent === holder ||
    (isUnknownTo(cut, node) && contentOf(node).find(({ isWanted }) => isWanted) === cutOff);
  let last = holder;
  const before = [holder];
  for (const next of mergedBehind(holder)) {
    // What is only there by way of another one was joined with that, maybe long ago.
    if (!next.joinedBy || !before.includes(next.mergedInto!) || !isBefore(next)) continue;
    last = next;
    before.push(next);
  }
  return last;
}

/**
 * Where that begins which a node had before it was joined with another one. What the author of a change saw deleted, or
 * what was taken back, isn't in all copies, so that it tells nothing of the place.
 */
export function firstJoined(node: ReplicaNode, change: TreeChange): ReplicaNode | undefined {
  const holder = firstLeft(node)?.parent ?? endBefore(node);
  const content = contentOf(node);
  const isLost = (child: ReplicaNode) =>
    child.deletedBy.some((by) => change.knows(by)) ||
    (child.isUndone && originOf(child).insertedBy?.effect === Effect.Undone);
  let first = content.find((child) => child.parent === holder && !isLost(child));
  // A part of one of them stands behind that, and not every copy still has it.
  for (let before = first?.previous; before; before = before.previous) {
    if (content.includes(before)) first = before;
    else if (!before.mergedInto) break;
  }
  return first;
}

/** The first of this that nobody has deleted, or that was there for the author of a change. */
export function firstLeft(node: ReplicaNode, wasSeen = (_child: ReplicaNode) => false): ReplicaNode | undefined {
  const isPart = ({ parent }: ReplicaNode) => parent && isCutFrom(parent, holderOf(node), node.joinedBy);
  return contentOf(node).find((child) => (isLeft(child) || wasSeen(child)) && isPart(child));
}

/**
 * Whether nobody has deleted a node or taken it back. What was written into a deleted paragraph only counts as taken
 * back once that is joined.
 */
function isLeft(node: ReplicaNode): boolean {
  return node.isWanted || (!node.deletedBy.length && originOf(node).insertedBy?.effect !== Effect.Undone);
}

/** Whether the author of a change saw a node that others may have deleted meanwhile. Every copy still has that. */
export function wasThere({ isUndone, deletedBy }: ReplicaNode, change: TreeChange): boolean {
  return !isUndone && !deletedBy.some((by) => change.knows(by));
}

/** What a node had before it was joined with another one, with what was cut off from that since, wherever it is now. */
function contentOf({ joinedContent = [], joinedBy }: ReplicaNode): ReplicaNode[] {
  const content: ReplicaNode[] = [];
  for (const child of joinedContent) {
    content.push(child);
    // What was cut off before isn't a part of it, and not every copy still knows that it was one.
    for (let { rest } = child; rest && rest.cutBy!.compareTo(joinedBy!) > 0; { rest } = rest) content.push(rest);
  }
  const isLater = (change: TreeChange | undefined) => change !== undefined && change.compareTo(joinedBy!) > 0;
  return content.filter((child) => (!child.mergedInto || isLater(child.joinedBy)) && !isLater(child.placedBy));
}

/**
 * The nodes right behind one that are a part of others now. Not every copy still has those behind a deleted one. But a
 * table that was gone when they were joined over it can only show again in copies that have them, too.
 */
function* mergedBehind({ next }: ReplicaNode): Generator<ReplicaNode> {
  const gone: ReplicaNode[] = [];
  // One change can join thousands, with a table between each two, so it isn't asked again for those that were gone for
  // its author.
  const known = new Map<JoinChange | undefined, number>();
  for (let node = next; node && !node.isKept; node = node.next) {
    const { joinedBy } = node;
    const wasGone = (other: ReplicaNode) => joinedBy && !isUnknownTo(joinedBy, other) && !wasThere(other, joinedBy);
    if (!node.mergedInto) {
      gone.push(node);
      continue;
    }
    let count = known.get(joinedBy) ?? 0;
    while (count < gone.length && wasGone(gone[count]!)) count++;
    known.set(joinedBy, count);
    if (count === gone.length) yield node;
  }
}

/** The same for those that are a part of some others. */
export function* partsBehind(node: ReplicaNode, holders: readonly ReplicaNode[]): Generator<ReplicaNode> {
  for (const part of mergedBehind(node)) if (holders.includes(holderOf(part))) yield part;
}

/** The same for those that were joined with a holder. */
export function* joinedBehind(node: ReplicaNode, holder: ReplicaNode): Generator<ReplicaNode> {
  for (const part of partsBehind(node, [holder])) if (part.joinedBy) yield part;
}

/**
 * A node and what was cut off since from it, and from what is one with it, as far as the author of a change couldn't
 * know.
 */
export function cutFrom(node: ReplicaNode, change: TreeChange): ReplicaNode[] {
  const pieces = [node];
  const joined = change.joined?.get(node) ?? [];
  for (const part of [node, ...joined.filter(({ mergedInto }) => mergedInto)]) {
    for (let { rest } = part; rest?.cutBy && !knowsCut(change, rest); rest = rest.rest) pieces.push(rest);
  }
  // What was cut off from it since it was joined with another one hangs on that, which may have been joined itself
  // since.
  for (let holder = node.mergedInto; holder; holder = holder.mergedInto) {
    for (let { rest } = holder; rest?.cutBy; { rest } = rest) {
      if (pieces.includes(rest.cutBy.whole) && !pieces.includes(rest) && !knowsCut(change, rest)) pieces.push(rest);
    }
  }
  // Not every copy still has a half that is one with the first again.
  return pieces.filter((piece) => piece === node || !isCutUndone(piece));
}

/**
 * Whether the author of a change saw a node cut off from another one, be it by somebody who has made the same cut at
 * once.
 */
function knowsCut(change: TreeChange, { cutBy, alsoCutBy }: ReplicaNode): boolean {
  return [cutBy!, ...alsoCutBy].some((cut) => change.knows(cut));
}

export function isUnknownTo(change: TreeChange, { cutBy, insertedBy }: ReplicaNode): boolean {
  const maker = cutBy ?? insertedBy;
  return maker !== undefined && !change.knows(maker);
}
