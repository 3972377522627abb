import type { JoinChange } from "./JoinChange.ts";
import { originOf } from "./nodesAround.ts";
import { holderOf, type ReplicaNode } from "./ReplicaNode.ts";
import { isSplitUndone, type SplitChange } from "./SplitChange.ts";
import { Effect, type TreeChange } from "./TreeChange.ts";

/**
 * The node that ends where `node` does for the author of a change. `node` may have been joined with the previous one,
 * concurrently with a split by the author: what the author put between the halves belongs before the second half.
 */
export function endNodeOf(node: ReplicaNode, change: TreeChange): ReplicaNode {
  const { joinedBy } = node;
  // The split was made in the node that had the content at the time, which may have been joined with others since.
  for (let holder = node.mergedInto; holder; holder = holder.mergedInto) {
    let last = holder;
    for (let { rest } = holder; rest; rest = rest.rest) {
      // A node that was split off before the join is still after the node itself.
      if (rest === node && joinedBy) break;
      const isLater = !joinedBy || rest.cutBy!.compareTo(joinedBy) > 0;
      if (isLater && rest.cutBy!.whole === node && change.knows(rest.cutBy!)) return last;
      if (!rest.mergedInto) last = rest;
    }
  }
  return node;
}

/**
 * The node whose end includes the position of an empty node that was joined with the previous one, or whose split was
 * undone. The previous node may have been split since.
 */
export function endHolderOf(node: ReplicaNode): ReplicaNode {
  const holder = holderOf(node);
  let last = holder;
  for (let { rest } = holder; rest; { rest } = rest) {
    if (rest === node || rest.cutBy!.whole === node || (node.joinedBy && standsBehind(rest, node))) return last;
    // A deleted piece may already be forgotten on some replicas. A node that was split off before the join isn't a
    // piece.
    if (rest.isPlaced && (!node.joinedBy || isSplitFrom(rest, holder, node.joinedBy))) last = rest;
  }
  return node.joinedBy ? last : holder;
}

/** Whether a node was split off from another one after a change. */
export function isSplitFrom(piece: ReplicaNode, holder: ReplicaNode, change: TreeChange | undefined): boolean {
  // Two nodes can each have been split off from what the other one has now.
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
 * The last node joined with `holder` that begins before the split. Includes the node that the author has split, and
 * nodes that begin exactly at the split and are unknown to its author. Ignores nodes after a deleted one, because some
 * replicas have already forgotten them.
 */
export function lastJoinedNode(holder: ReplicaNode, cut: SplitChange, cutOff: ReplicaNode | undefined): ReplicaNode {
  const isBefore = (node: ReplicaNode) =>
    node === cut.whole ||
    firstRemainingChild(node, (child) => existedFor(child, cut))?.parent === holder ||
    (isUnknownTo(cut, node) && contentOf(node).find(({ isWanted }) => isWanted) === cutOff);
  let last = holder;
  const before = [holder];
  for (const next of mergedBehind(holder)) {
    // A node that is only part of the holder through another node was joined with that node, maybe long ago.
    if (!next.joinedBy || !before.includes(next.mergedInto!) || !isBefore(next)) continue;
    last = next;
    before.push(next);
  }
  return last;
}

/**
 * The first remaining child of a node from before its join. Ignores children that were deleted for the author of a
 * change or whose insertion was undone, because some replicas have already forgotten them.
 */
export function firstJoinedChild(node: ReplicaNode, change: TreeChange): ReplicaNode | undefined {
  const holder = firstRemainingChild(node)?.parent ?? endHolderOf(node);
  const content = contentOf(node);
  const isLost = (child: ReplicaNode) =>
    child.deletedBy.some((by) => change.knows(by)) ||
    (child.isUndone && originOf(child).insertedBy?.effect === Effect.Undone);
  let first = content.find((child) => child.parent === holder && !isLost(child));
  // The parts of such a node are after it, but some replicas have already forgotten them.
  for (let before = first?.previous; before; before = before.previous) {
    if (content.includes(before)) first = before;
    else if (!before.mergedInto) break;
  }
  return first;
}

/** The first child that a joined node had and that either isn't deleted or was seen by the author of a change. */
export function firstRemainingChild(
  node: ReplicaNode,
  wasSeen = (_child: ReplicaNode) => false,
): ReplicaNode | undefined {
  const isPart = ({ parent }: ReplicaNode) => parent && isSplitFrom(parent, holderOf(node), node.joinedBy);
  return contentOf(node).find((child) => (isLeft(child) || wasSeen(child)) && isPart(child));
}

/**
 * Whether a node is neither deleted nor undone. Text that was written into a deleted paragraph only counts as undone
 * once the paragraph is joined.
 */
function isLeft(node: ReplicaNode): boolean {
  return node.isWanted || (!node.deletedBy.length && originOf(node).insertedBy?.effect !== Effect.Undone);
}

/**
 * Whether a node existed for the author of a change. All replicas still have such a node, even if it was deleted since.
 */
export function existedFor({ isUndone, deletedBy }: ReplicaNode, change: TreeChange): boolean {
  return !isUndone && !deletedBy.some((by) => change.knows(by));
}

/** The children of a node before its join, and the nodes split off from them since, wherever they are now. */
function contentOf({ joinedContent = [], joinedBy }: ReplicaNode): ReplicaNode[] {
  const content: ReplicaNode[] = [];
  for (const child of joinedContent) {
    content.push(child);
    // Nodes split off before the join aren't part of the child, and some replicas have already forgotten them.
    for (let { rest } = child; rest && rest.cutBy!.compareTo(joinedBy!) > 0; { rest } = rest) content.push(rest);
  }
  const isLater = (change: TreeChange | undefined) => change !== undefined && change.compareTo(joinedBy!) > 0;
  return content.filter((child) => (!child.mergedInto || isLater(child.joinedBy)) && !isLater(child.placedBy));
}

/**
 * The following nodes that are now part of other nodes. Skips nodes after a deleted one, because some replicas have
 * already forgotten them. Exception: a node that was already deleted for the author of the join can only be shown again
 * on replicas that still have the joined nodes.
 */
function* mergedBehind({ next }: ReplicaNode): Generator<ReplicaNode> {
  const gone: ReplicaNode[] = [];
  // Deleted nodes that were already checked for a join. One join can include thousands of nodes with a table between
  // each two.
  const known = new Map<JoinChange | undefined, number>();
  for (let node = next; node && !node.isKept; node = node.next) {
    const { joinedBy } = node;
    const wasGone = (other: ReplicaNode) => joinedBy && !isUnknownTo(joinedBy, other) && !existedFor(other, joinedBy);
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

/** The nodes directly after `node` that are now part of one of `holders`. */
export function* partsAfter(node: ReplicaNode, holders: readonly ReplicaNode[]): Generator<ReplicaNode> {
  for (const part of mergedBehind(node)) if (holders.includes(holderOf(part))) yield part;
}

/** The nodes directly after `node` that were joined with `holder`. */
export function* nodesJoinedAfter(node: ReplicaNode, holder: ReplicaNode): Generator<ReplicaNode> {
  for (const part of partsAfter(node, [holder])) if (part.joinedBy) yield part;
}

/** A node, and the nodes that were concurrently split off from it and from the nodes joined with it. */
export function currentPartsOf(node: ReplicaNode, change: TreeChange): ReplicaNode[] {
  const pieces = [node];
  const joined = change.joined?.get(node) ?? [];
  for (const part of [node, ...joined.filter(({ mergedInto }) => mergedInto)]) {
    for (let { rest } = part; rest?.cutBy && !knowsCut(change, rest); rest = rest.rest) pieces.push(rest);
  }
  // Nodes that were split off after a join are linked to the node that had the content then, which may itself have been
  // joined since.
  for (let holder = node.mergedInto; holder; holder = holder.mergedInto) {
    for (let { rest } = holder; rest?.cutBy; { rest } = rest) {
      if (pieces.includes(rest.cutBy.whole) && !pieces.includes(rest) && !knowsCut(change, rest)) pieces.push(rest);
    }
  }
  // Some replicas have already forgotten a half whose split was undone.
  return pieces.filter((piece) => piece === node || !isSplitUndone(piece));
}

/** Whether the author of a change had received the split that created a node, or the same split by another user. */
function knowsCut(change: TreeChange, { cutBy, alsoCutBy }: ReplicaNode): boolean {
  return [cutBy!, ...alsoCutBy].some((cut) => change.knows(cut));
}

export function isUnknownTo(change: TreeChange, { cutBy, insertedBy }: ReplicaNode): boolean {
  const maker = cutBy ?? insertedBy;
  return maker !== undefined && !change.knows(maker);
}
