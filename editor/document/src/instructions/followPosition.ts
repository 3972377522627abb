import { CursorDirection } from "@zorvy/zizove";
import { type Position, type TreeInstruction, TreeOp } from "./Instruction.ts";

const { LEFT, RIGHT } = CursorDirection;

/** Returns the position after an instruction has changed text. It stays with its character unless that is deleted. */
export function followPosition(position: Position, instruction: TreeInstruction): Position {
  const [node, index, direction] = position;
  if (instruction[0] === TreeOp.Union) {
    const [, kept, removed, length] = instruction;
    return removed === node && length !== undefined ? [kept, length + index, direction] : position;
  }
  if (instruction[1] !== node) return position;
  switch (instruction[0]) {
    case TreeOp.InsertText:
      return index >= instruction[2] ? [node, index + instruction[3].length, direction] : position;
    case TreeOp.SplitText:
      return index >= instruction[3] ? [instruction[2], index - instruction[3], direction] : position;
    case TreeOp.DeleteText: {
      const [, , offset, length] = instruction;
      if (index < offset) return position;
      if (index >= offset + length) return [node, index - length, direction];
      return offset > 0 ? [node, offset - 1, RIGHT] : [node, 0, LEFT];
    }
    default:
      return position;
  }
}
