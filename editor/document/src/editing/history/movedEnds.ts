import { idGenerator } from "@zorvy/signals";
import { modelNodeRegistry } from "@zorvy/zizove";
import { type NodeRef, type TreeInstruction, TreeOp } from "../../instructions/Instruction.ts";

/** Where each node is to be looked for that stood at an end of a paragraph, or of another node with children. */
type MovedEnds = ReadonlyMap<NodeRef, NodeRef>;

const known = new WeakMap<TreeInstruction, MovedEnds>();

/** To be called before an instruction is applied that others have to be moved over: it doesn't name the ends that it moves. */
export function learnMovedEnds(instruction: TreeInstruction): void {
  const { head, tail } = idGenerator;
  const [op, id, nextId] = instruction;
  const node = modelNodeRegistry.get(id as NodeRef);
  if (op === TreeOp.Split && node?.parent) {
    known.set(instruction, new Map([[tail(node.parent._id), tail(nextId)]]));
  } else if (op === TreeOp.Union && node?.tail && node.nextSibling?.head) {
    const { nextSibling: next } = node;
    const first = next.head!.nextSibling!;
    const ends = new Map([
      [tail(next._id), tail(node._id)],
      [head(next._id), node.tail.prevSibling!._id],
    ]);
    if (first !== next.tail) ends.set(tail(node._id), first._id);
    known.set(instruction, ends);
  }
}

export function movedEndsOf(instruction: TreeInstruction): MovedEnds | undefined {
  return instruction[0] === TreeOp.Split || instruction[0] === TreeOp.Union ? known.get(instruction) : undefined;
}
