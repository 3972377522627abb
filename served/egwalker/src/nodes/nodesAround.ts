import { eventOf } from "../events/eventIds.ts";
import { holderOf, type ReplicaNode } from "./ReplicaNode.ts";
import type { TreePlace } from "./TreeEditor.ts";

/** The nodes around this one that can't be joined, such as a table. */
export function structuresAround(node: ReplicaNode): ReplicaNode[] {
  const around: ReplicaNode[] = [];
  for (let above: ReplicaNode | undefined = node; above && !above.isRoot; above = above.parent) {
    if (above.isTree && !above.meta.isNeeded) around.push(above);
  }
  return around;
}

/** The node from which another one was cut off. */
export function originOf(node: ReplicaNode): ReplicaNode {
  let origin = node;
  while (origin.cutBy) origin = origin.cutBy.whole;
  return origin;
}

/** Whether a node was cut off from another one, or from what was. */
export function isPieceOf(piece: ReplicaNode, whole: ReplicaNode): boolean {
  let node: ReplicaNode | undefined = piece;
  while (node && node !== whole) node = node.cutBy?.whole;
  return node === whole;
}

/** The sibling in front, without one that only shows as long as there is no other. */
export function previousLeft({ previous }: ReplicaNode): ReplicaNode | undefined {
  let node = previous;
  while (node && !node.isLeft) node = node.previous;
  return node;
}

/**
 * The deleted nodes between two that become one with these. What stands in the midst of a text whose halves are one
 * again belongs there, and not behind it.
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

/** What begins with a node, and was cut off from what stands in front of it: the innermost first. */
export function cutOffWith(node: ReplicaNode | undefined): ReplicaNode[] {
  if (!node) return [];
  if (node.cutBy) return [...(node.isTree ? cutOffWith(firstChildOf(node)) : []), node];
  // What was put in front of that since may be taken back.
  return node.insertedBy?.parted.filter(({ cutBy }) => cutBy?.stable === false) ?? [];
}

/** What stands in front of all that is in a node. */
export function lastLeafBefore(node: ReplicaNode): ReplicaNode | undefined {
  let last = node.previousSibling;
  while (last?.isTree) last = lastChildOf(last);
  return last;
}

/**
 * The text that an event has deleted where it puts another one. That belongs into the same paragraph, but behind the
 * mark with which a link or a field begins.
 */
export function replacedText(
  { previous, parent }: Pick<TreePlace, "previous" | "parent">,
  opId: string,
): ReplicaNode | undefined {
  if (previous?.meta.isMark && !previous.meta.isEnd) return undefined;
  for (let node = previous ? previous.next : parent.first; node && !node.exists; node = node.next) {
    if (node.isText && node.deletedBy.some((change) => eventOf(change.opId) === eventOf(opId))) return node;
  }
  return undefined;
}
