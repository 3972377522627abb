import { idGenerator } from "@zorvy/signals";
import { findAncestor, findNodeType, modelNodeRegistry, type Snapshot, TextIdentity } from "@zorvy/zizove";
import {
  type Delete,
  type Insert,
  type Instruction,
  type NodeRef,
  type TreeInstruction,
  TreeOp,
} from "../../instructions/Instruction.ts";
import { toData } from "../../instructions/snapshots.ts";

/** What stays of a node that is deleted while somebody else writes in it. */
export interface SurvivingNode {
  /** Makes the node again, with nothing in it that the other user has seen. */
  readonly insertion: Insert;
  /** What the other user has deleted then: the content. */
  readonly deletions: readonly TreeInstruction[];
}

/**
 * What is to stay of a node that another user's command is about to delete: one's own words, and the structure around them.
 * Nothing when there are none.
 */
export function survivingNode([, id]: Delete, own: readonly Instruction[]): SurvivingNode | undefined {
  const node = modelNodeRegistry.get(id);
  if (!node?.prevSibling) return undefined;
  const places = placesOfWords(own).flatMap((place) => modelNodeRegistry.get(place) ?? []);
  const inside = places.filter((place) => findAncestor(place, (above) => above === node));
  if (!inside.length) return undefined;
  return emptied([TreeOp.Insert, node.prevSibling._id, toData(node)], new Set(inside.map(({ _id }) => _id)));
}

/** The nodes that were there before, in or behind which commands leave something new. */
export function placesOfWords(own: readonly Instruction[]): NodeRef[] {
  const sizes = new Map<NodeRef, number>();
  const placeOf = new Map<NodeRef, NodeRef>();
  const count = (at: NodeRef, size: number) => {
    let place = at;
    // What stands in or behind something of one's own belongs to the place of that.
    for (let next = at; next !== undefined; next = placeOf.get(idGenerator.parentOfHeadOrTail(next))!) place = next;
    sizes.set(place, (sizes.get(place) ?? 0) + size);
    return place;
  };
  const make = (node: NodeRef, place: NodeRef) => {
    // A node that is put back can come to stand behind what has stood behind it.
    if (idGenerator.parentOfHeadOrTail(place) !== node) placeOf.set(node, place);
  };
  for (const [op, node, ...rest] of own as TreeInstruction[]) {
    if (op === TreeOp.InsertText) count(node, (rest[1] as string).length);
    else if (op === TreeOp.DeleteText) count(node, -(rest[1] as number));
    else if (op === TreeOp.Insert) make((rest[0] as Snapshot)._id, count(node, 1));
    else if (op === TreeOp.Split || op === TreeOp.SplitText) make(rest[0] as NodeRef, count(node, 0));
    else if (op === TreeOp.Delete && placeOf.has(node)) count(node, -1);
  }
  return [...sizes].flatMap(([place, size]) => (size > 0 ? place : []));
}

/** Leaves the structure of a node that is made again, and the texts in which somebody has written. */
export function emptied([op, target, snapshot]: Insert, written: ReadonlySet<NodeRef>): SurvivingNode {
  const deletions: TreeInstruction[] = [];
  const empty = (node: Snapshot): Snapshot => {
    const { _id: id, children = [], ...data } = node;
    if (isText(node)) {
      if (node.value) deletions.push([TreeOp.DeleteText, id, 0, node.value.length]);
      return { ...node, value: "" };
    }
    let previous = idGenerator.head(id);
    const left: Snapshot[] = [];
    for (const child of children as Snapshot[]) {
      if (isText(child) ? written.has(child._id) : !findNodeType(child._typeName)?.isLeaf) left.push(empty(child));
      else if (isText(child)) deletions.unshift([TreeOp.Delete, child._id, previous, child.value?.length ?? 0]);
      else deletions.unshift([TreeOp.Delete, child._id, previous]);
      previous = child._id;
    }
    return { ...data, _id: id, children: left };
  };
  return { insertion: [op, target, empty(snapshot)], deletions };
}

export function isText({ _typeName }: Snapshot): boolean {
  return _typeName === TextIdentity._typeName;
}
