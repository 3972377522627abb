/*
 * Rewrites instructions that two users made for the same document, so that either side can be
 * applied after the other. transformBundles carries each of one's own instructions through the
 * remote ones until single pairs are left, and transformPair settles those: selections follow,
 * unions of texts may give way, and the rest goes through after once in each direction. Ties are
 * decided by isOwn, which has to differ between the two directions, or the two orders would end in
 * different documents. Splits and unions also rely on the ends that learnMovedEnds noted before
 * they were applied.
 */
import { idGenerator } from "@zorvy/signals";
import type { Snapshot } from "@zorvy/zizove";
import { followPosition } from "../../instructions/followPosition.ts";
import {
  type DeleteText,
  type Insert,
  type Instruction,
  isSelectionInstruction,
  type NodeRef,
  type Position,
  SelectionOp,
  type SplitText,
  type TreeInstruction,
  TreeOp,
  type Union,
} from "../../instructions/Instruction.ts";
import { movedEndsOf } from "./movedEnds.ts";

type Bundle = readonly Instruction[];

/**
 * Takes two bundles that were made for the same document, and returns each as it has to be applied after the other. The other
 * user's words are never lost to one's own instructions, and where both set a property, the other user's value stays.
 */
export function transformBundles(own: Bundle, remote: Bundle): [own: Instruction[], remote: Instruction[]] {
  // This ends the recursion: the loop below calls the function again with one remote instruction
  // at a time.
  if (own.length === 1 && remote.length === 1) return transformPair(own[0]!, remote[0]!);
  if (!own.some((instruction) => remote.some((other) => mayMeet(instruction, other)))) return [[...own], [...remote]];
  const ownAfter: Instruction[] = [];
  // Holds the remote instructions as they follow the own ones handled so far. That is the document
  // for which the next own instruction was made.
  let remoteAfter = [...remote];
  for (const instruction of own) {
    if (!remoteAfter.some((other) => mayMeet(instruction, other))) {
      ownAfter.push(instruction);
      continue;
    }
    // One instruction can become several or none on its way, and whatever it has become meets the
    // next remote one.
    let pieces = [instruction];
    remoteAfter = remoteAfter.flatMap((other) => {
      const [mine, theirs] = transformBundles(pieces, [other]);
      pieces = mine;
      return theirs;
    });
    ownAfter.push(...pieces);
  }
  return [ownAfter, remoteAfter];
}

/** Nearly all pairs have nothing to do with each other, which is seen by the nodes that they name. */
function mayMeet(own: Instruction, remote: Instruction): boolean {
  // A selection update has its nodes inside its ranges, where the comparison below wouldn't find
  // them.
  if (isSelectionInstruction(own) || isSelectionInstruction(remote)) return true;
  const [, node, second] = own;
  const [, remoteNode, remoteSecond] = remote;
  if (makesSame(own, remote)) return true;
  // The third item is a node in some instructions and an offset in others, so equal offsets in
  // different texts match too. That costs a needless pass but changes nothing.
  if (node === remoteNode || node === remoteSecond || second === remoteNode || second === remoteSecond) return true;
  return movesEnds(remote, own) || movesEnds(own, remote);
}

/** Whether both put back a node that was deleted. */
function makesSame(own: TreeInstruction, remote: TreeInstruction): boolean {
  // Each side has its own snapshot of the node, so the ids are compared.
  return own[0] === TreeOp.Insert && remote[0] === TreeOp.Insert && own[2]._id === remote[2]._id;
}

function movesEnds(instruction: TreeInstruction, [, node, second]: TreeInstruction): boolean {
  const ends = movedEndsOf(instruction);
  return ends !== undefined && (ends.has(node as NodeRef) || ends.has(second as NodeRef));
}

function transformPair(own: Instruction, remote: Instruction): [Instruction[], Instruction[]] {
  if (isSelectionInstruction(remote)) return [[own], [remote]];
  if (own[0] === SelectionOp.StoreSelection) return [[own], [remote]];
  if (own[0] === SelectionOp.UpdateSelection) {
    // A position at an end that has moved gets the new node and offset 0, since its old offset
    // counted in another node.
    const ends = movedEndsOf(remote);
    const follow = (position: Position): Position => {
      const [node, , direction] = position;
      return ends?.has(node) ? [ends.get(node)!, 0, direction] : followPosition(position, remote);
    };
    const ranges = own[2].map(([anchor, head]) => [follow(anchor), follow(head)] as const);
    return [[[own[0], own[1], ranges]], [remote]];
  }
  // Two texts look the same whether they are joined or not, so a union gives way to whatever needs them apart.
  if (needsApart(remote, own)) return [[], [undoingOf(own), remote]];
  // The remote union has been applied by now, so one's own side first splits the texts again. In
  // the other order the union is dropped. If both are unions that share a text, the line above has
  // already decided, and one's own gives way.
  if (needsApart(own, remote)) return [[undoingOf(remote), own], []];
  if (makesSame(own, remote)) return [missingIn((remote as Insert)[2], (own as Insert)[2]), []];
  return [after(own, remote, true), after(remote, own, false)];
}

/** Puts back the rest of a node that is there again without all that was in it. */
function missingIn(present: Snapshot, whole: Snapshot): TreeInstruction[] {
  const { _id: id, value, children = [] } = whole;
  // A text that is there with something in it stays as it is. Only an emptied one is filled.
  if (value && present.value === "") return [[TreeOp.InsertText, id, 0, value]];
  const known = new Map<NodeRef, Snapshot>(present.children?.map((child: Snapshot) => [child._id, child]));
  // Each missing child goes behind the one before it in the whole node, which is there by then. If
  // t1 is present but empty and t2 is missing, t1 gets its text and t2 is inserted behind t1.
  let previous = idGenerator.head(id);
  return (children as Snapshot[]).flatMap((child): TreeInstruction[] => {
    const [target, there] = [previous, known.get(child._id)];
    previous = child._id;
    return there ? missingIn(there, child) : [[TreeOp.Insert, target, child]];
  });
}

function needsApart(instruction: TreeInstruction, union: TreeInstruction): union is Union {
  // Only unions of texts have a length. Those of paragraphs are handled by their moved ends.
  if (union[0] !== TreeOp.Union || union[3] === undefined) return false;
  const [op, first, second] = instruction;
  // Typing and deleting can go on in the joined text, with their offsets shifted.
  if (op === TreeOp.InsertText || op === TreeOp.DeleteText) return false;
  return [first, op === TreeOp.Move || op === TreeOp.Union ? second : first].some(
    (node) => node === union[1] || node === union[2],
  );
}

/**
 * The length is that of the first text before joining, so it is the offset at which to split: a
 * union of a and b with 5 is undone by splitting a at 5 into a and b.
 */
function undoingOf([, node, next, length]: Union): SplitText {
  return [TreeOp.SplitText, node, next!, length!];
}

/** What does the work of an instruction once another one has been applied. */
function after(instruction: TreeInstruction, other: TreeInstruction, isOwn: boolean): TreeInstruction[] {
  const [op, node] = instruction;
  const ends = movedEndsOf(other);
  if (ends) {
    const moved = withMovedEnds(instruction, ends);
    // Of two joined paragraphs the second is gone, and what was to stand behind it stands behind the first.
    return [other[0] === TreeOp.Union && other[2] ? retargeted(moved, other[2], other[1]) : moved];
  }
  // What was to stand behind the deleted node goes behind the one before it.
  if (other[0] === TreeOp.Delete) return other[2] ? [retargeted(instruction, other[1], other[2])] : [instruction];
  if (other[0] === TreeOp.Union) {
    const isMoved = (op === TreeOp.InsertText || op === TreeOp.DeleteText) && node === other[2];
    // If the first text had 5 letters, offset 2 in the second is offset 7 in the joined one.
    return [isMoved ? ([op, other[1], instruction[2] + other[3]!, instruction[3]] as TreeInstruction) : instruction];
  }
  // What was to stand behind the whole text must now stand behind its second half.
  if (other[0] === TreeOp.SplitText) return afterSplit(retargeted(instruction, other[1], other[2]), other, isOwn);
  if (node !== other[1]) return [instruction];
  if (other[0] === TreeOp.InsertText) return afterInsertion(instruction, other[2], other[3].length, isOwn);
  if (other[0] === TreeOp.DeleteText) return afterDeletion(instruction, other[2], other[3]);
  if (other[0] !== TreeOp.Update || op !== TreeOp.Update || !isOwn) return [instruction];
  // Paths are compared up to the shorter one, so a change to a property also collides with a
  // change to something within it. One's own is dropped then, and the remote one is kept in both
  // orders.
  const isSameProperty = instruction[2].every((key, index) => index >= other[2].length || key === other[2][index]);
  return isSameProperty ? [] : [instruction];
}

function withMovedEnds(instruction: TreeInstruction, ends: ReadonlyMap<NodeRef, NodeRef>): TreeInstruction {
  // A move names the moved node first and the node to put it behind second.
  const place = instruction[0] === TreeOp.Move ? 2 : 1;
  const moved = ends.get(instruction[place] as NodeRef);
  return moved
    ? (instruction.map((value, at) => (at === place ? moved : value)) as unknown as TreeInstruction)
    : instruction;
}

/** The instruction with another node to put something behind. */
function retargeted(instruction: TreeInstruction, from: NodeRef, to: NodeRef): TreeInstruction {
  if (instruction[0] === TreeOp.Insert && instruction[1] === from) return [TreeOp.Insert, to, instruction[2]];
  if (instruction[0] === TreeOp.Move && instruction[2] === from) return [TreeOp.Move, instruction[1], to];
  return instruction;
}

function afterSplit(instruction: TreeInstruction, [, node, second, at]: SplitText, isOwn: boolean): TreeInstruction[] {
  if (instruction[1] !== node) return [instruction];
  switch (instruction[0]) {
    case TreeOp.InsertText:
      // Text inserted exactly at the split stays in the first half. That agrees with
      // afterInsertion, which moves a split at the same offset behind the new text.
      return [instruction[2] > at ? [TreeOp.InsertText, second, instruction[2] - at, instruction[3]] : instruction];
    case TreeOp.DeleteText: {
      const [from, to] = [instruction[2], instruction[2] + instruction[3]];
      // Deleting 4 letters from offset 2, after a split at 3, takes 1 letter at 2 from the first
      // half and 3 at 0 from the second.
      return [...deletion(node, from, Math.min(to, at)), ...deletion(second, Math.max(from, at) - at, to - at)];
    }
    case TreeOp.SplitText: {
      const [op, , newNode, offset, ...data] = instruction;
      // If both split at the same offset, one's own goes on to split the second half at 0 while
      // the remote one stays on the first. In either order the remote user's new text comes before
      // one's own.
      return [offset > at || (offset === at && isOwn) ? [op, second, newNode, offset - at, ...data] : instruction];
    }
    case TreeOp.Update: {
      const [op, , ...change] = instruction;
      return [instruction, [op, second, ...change]];
    }
    case TreeOp.Delete:
      // The second half goes first, because its deletion names the first half as the node before
      // it.
      return [
        [TreeOp.Delete, second, node, instruction[3]! - at],
        [TreeOp.Delete, node, instruction[2], at],
      ];
    default:
      return [instruction];
  }
}

function afterInsertion(instruction: TreeInstruction, at: number, count: number, isOwn: boolean): TreeInstruction[] {
  // The part behind the new text is deleted first, so that the offsets in front still hold. With 2
  // letters inserted at 2, deleting 0 to 3 becomes 1 letter at 4 and then 2 at 0, and the inserted
  // ones stay.
  const around = (node: NodeRef, from: number, to: number) => [
    ...deletion(node, Math.max(from, at) + count, to + count),
    ...deletion(node, from, Math.min(to, at)),
  ];
  if (instruction[0] === TreeOp.DeleteText)
    return around(instruction[1], instruction[2], instruction[2] + instruction[3]);
  // One's own deletion of a whole text shrinks to its old letters, so the text remains with the
  // remote user's words in it.
  if (instruction[0] === TreeOp.Delete && isOwn) return around(instruction[1], 0, instruction[3] ?? 0);
  // Of two insertions at the same offset one's own moves back, so the remote words come first in
  // both orders. Splits and lengths always make room.
  const yields = isOwn || instruction[0] !== TreeOp.InsertText;
  return [withOffsets(instruction, (offset) => (offset > at || (offset === at && yields) ? offset + count : offset))];
}

function afterDeletion(instruction: TreeInstruction, at: number, count: number): TreeInstruction[] {
  // After 3 letters are deleted at 2, offset 1 stays, 4 falls to 2 and 7 becomes 4. A deletion
  // from 1 to 4 is thereby left with 1 letter at 1, and one wholly inside the other disappears.
  const moved = (offset: number) => (offset <= at ? offset : Math.max(at, offset - count));
  if (instruction[0] !== TreeOp.DeleteText) return [withOffsets(instruction, moved)];
  return deletion(instruction[1], moved(instruction[2]), moved(instruction[2] + instruction[3]));
}

function withOffsets(instruction: TreeInstruction, move: (offset: number) => number): TreeInstruction {
  // The lengths in unions and deletions count as offsets too, since they mark the end of the text.
  // DeleteText has to be handled by the callers, because both of its ends move.
  const hasOffset = [TreeOp.SplitText, TreeOp.Union, TreeOp.Delete].includes(instruction[0]);
  const index = instruction[0] === TreeOp.InsertText ? 2 : hasOffset ? 3 : -1;
  return instruction.map((value, at) => (at === index ? move(value as number) : value)) as unknown as TreeInstruction;
}

function deletion(node: NodeRef, from: number, to: number): DeleteText[] {
  return to > from ? [[TreeOp.DeleteText, node, from, to - from]] : [];
}
