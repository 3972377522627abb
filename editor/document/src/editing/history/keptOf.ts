import { idGenerator } from "@zorvy/signals";
import { findAncestor, type ModelTreeNode, modelNodeRegistry, type Snapshot, TextIdentity } from "@zorvy/zizove";
import {
  type Delete,
  type Insert,
  type Instruction,
  type NodeRef,
  type TreeInstruction,
  TreeOp,
} from "../instructions/Instruction.ts";
import { toData } from "../instructions/snapshots.ts";

/** What stays of a node that another user deletes while one writes in it. */
export interface Kept {
  /** Makes the node again, with nothing in it that the other user has seen. */
  readonly insertion: Insert;
  /** What the other user has deleted then: the content. */
  readonly deletions: readonly TreeInstruction[];
}

/** Answers nothing when none of one's own words would go with the node. It has yet to be deleted. */
export function keptOf([, id]: Delete, own: readonly Instruction[]): Kept | undefined {
  const node = modelNodeRegistry.get(id);
  if (!node?.prevSibling) return undefined;
  const places = placesOfWords(own).flatMap((place) => modelNodeRegistry.get(place) ?? []);
  const inside = new Set(places.filter((place) => findAncestor(place, (above) => above === node)));
  if (!inside.size) return undefined;
  const deletions: TreeInstruction[] = [];
  return { insertion: [TreeOp.Insert, node.prevSibling._id, emptied(node, inside, deletions)], deletions };
}

/** The nodes of others in or behind which one's own commands leave something that wasn't there. */
function placesOfWords(own: readonly Instruction[]): NodeRef[] {
  const sizes = new Map<NodeRef, number>();
  const placeOf = new Map<NodeRef, NodeRef>();
  const count = (at: NodeRef, size: number) => {
    let place = at;
    // What stands in or behind something of one's own belongs to the place of that.
    for (let next = at; next !== undefined; next = placeOf.get(idGenerator.parentOfHeadOrTail(next))!) place = next;
    sizes.set(place, (sizes.get(place) ?? 0) + size);
    return place;
  };
  for (const [op, node, ...rest] of own as TreeInstruction[]) {
    if (op === TreeOp.InsertText) count(node, (rest[1] as string).length);
    else if (op === TreeOp.DeleteText) count(node, -(rest[1] as number));
    else if (op === TreeOp.Insert) placeOf.set((rest[0] as Snapshot)._id, count(node, 1));
    else if (op === TreeOp.Split || op === TreeOp.SplitText) placeOf.set(rest[0] as NodeRef, count(node, 0));
    else if (op === TreeOp.Delete && placeOf.has(node)) count(node, -1);
  }
  return [...sizes].flatMap(([place, size]) => (size > 0 ? place : []));
}

/** The node's structure, and the texts that one has written in. */
function emptied(node: ModelTreeNode, inside: ReadonlySet<ModelTreeNode>, deletions: TreeInstruction[]): Snapshot {
  const data = toData(node);
  if (TextIdentity.is(node)) {
    deletions.push([TreeOp.DeleteText, node._id, 0, node.length]);
    return { ...data, value: "" };
  }
  const children: Snapshot[] = [];
  for (const child of node.stableChildren) {
    if (child.isSentinel) continue;
    if (!child.isLeaf || (TextIdentity.is(child) && inside.has(child)))
      children.push(emptied(child, inside, deletions));
    else deletions.unshift([TreeOp.Delete, child._id, child.prevSibling!._id]);
  }
  return { ...data, children };
}
