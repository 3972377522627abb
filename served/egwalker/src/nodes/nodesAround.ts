import { eventIdOf } from "../events/eventIds.ts";
import { holderOf, type ReplicaNode } from "./ReplicaNode.ts";
import type { TreePosition } from "./TreeEditor.ts";

/** The ancestors of a node that can't be joined, such as a table. */
export function unjoinableAncestorsOf(node: ReplicaNode): ReplicaNode[] {
  const around: ReplicaNode[] = [];
  for (let above: ReplicaNode | undefined = node; above && !above.isRoot; above = above.parent) {
    if (above.isTree && !above.meta.isNeeded) around.push(above);
  }
  return around;
}

/** The node from which another one was originally split off. */
export function originOf(node: ReplicaNode): ReplicaNode {
  let origin = node;
  while (origin.cutBy) origin = origin.cutBy.whole;
  return origin;
}

/** Whether a node was split off from another one, directly or through other pieces. */
export function isPieceOf(piece: ReplicaNode, whole: ReplicaNode): boolean {
  let node: ReplicaNode | undefined = piece;
  while (node && node !== whole) node = node.cutBy?.whole;
  return node === whole;
}

/** The previous sibling, without nodes that are only shown as the last child. */
export function previousExistingByItself({ previous }: ReplicaNode): ReplicaNode | undefined {
  let node = previous;
  while (node && !node.existsByItself) node = node.previous;
  return node;
}

/**
 * The deleted nodes between two nodes that are joined with these. Deleted nodes between two halves of a text that are
 * joined again belong inside the text, so they are left out.
 */
export function deletedBetween(first: ReplicaNode, last: ReplicaNode): ReplicaNode[] {
  let between: ReplicaNode[] = [];
  for (let { next } = first; next && next !== last; { next } = next) {
    if (next.isText && holderOf(next) === first) between = [];
    else if (next.isPlaced && !next.isKept && canJoin(next, last)) between.push(next);
  }
  return between;
}

export function canJoin(deleted: ReplicaNode, next: ReplicaNode): boolean {
  return next.isText ? deleted.texts !== undefined : Boolean(next.meta.isNeeded && deleted.meta.isNeeded);
}

export function firstChildOf(node: ReplicaNode): ReplicaNode | undefined {
  return node.children().next().value;
}

export function lastChildOf({ last }: ReplicaNode): ReplicaNode | undefined {
  return last?.exists ? last : last?.previousSibling;
}

/** The nodes that begin with `node` and were split off from the text before it, innermost first. */
export function splitOffNodesAt(node: ReplicaNode | undefined): ReplicaNode[] {
  if (!node) return [];
  if (node.cutBy) return [...(node.isTree ? splitOffNodesAt(firstChildOf(node)) : []), node];
  // A node that was inserted before the split-off text may be undone.
  return node.insertedBy?.parted.filter(({ cutBy }) => cutBy?.stable === false) ?? [];
}

/** The last leaf or text before a node. */
export function lastLeafBefore(node: ReplicaNode): ReplicaNode | undefined {
  let last = node.previousSibling;
  while (last?.isTree) last = lastChildOf(last);
  return last;
}

/**
 * The text that an event replaces by inserting another one. The new text belongs to the same paragraph, but after the
 * start marker of a link or field.
 */
export function replacedText(
  { previous, parent }: Pick<TreePosition, "previous" | "parent">,
  opId: string,
): ReplicaNode | undefined {
  if (previous?.meta.isMark && !previous.meta.isEnd) return undefined;
  for (let node = previous ? previous.next : parent.first; node && !node.exists; node = node.next) {
    if (node.isText && node.deletedBy.some((change) => eventIdOf(change.opId) === eventIdOf(opId))) return node;
  }
  return undefined;
}
