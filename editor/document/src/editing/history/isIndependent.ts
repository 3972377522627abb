import { modelNodeRegistry } from "@zorvy/zizove";
import { type Command, type Instruction, isSelectionInstruction, TreeOp } from "../../instructions/Instruction.ts";
import type { AppliedCommand } from "../CommandManager.ts";

/**
 * Whether a foreign command only writes in texts that one's own commands don't touch. Then it comes to the same whoever was first.
 * That is what happens nearly always while several users write, so it is worth knowing without a look at every pair.
 */
export function isIndependent(foreign: Command, own: readonly AppliedCommand[]): boolean {
  const touched = new Set<unknown>();
  const isTyping = own.every(
    ({ command, rollback }) =>
      // What is only taken back may be just what the foreign command brings.
      (command.bundle.length > 0 || !rollback.bundle.length) &&
      command.bundle.every((instruction) => touch(instruction, touched)),
  );
  return (
    isTyping &&
    foreign.bundle.every((instruction) => {
      if (isSelectionInstruction(instruction)) return true;
      const [op, node] = instruction;
      const isText = op === TreeOp.InsertText || op === TreeOp.DeleteText;
      return isText && !touched.has(node) && modelNodeRegistry.get(node)?.hasRoot;
    })
  );
}

/** Notes the nodes that an instruction names, and returns whether it leaves all others as they are. */
function touch(instruction: Instruction, touched: Set<unknown>): boolean {
  const [op, node, other] = instruction;
  touched.add(node);
  switch (op) {
    case TreeOp.InsertText:
    case TreeOp.DeleteText:
      return true;
    case TreeOp.Split:
    case TreeOp.SplitText:
      touched.add(other);
      return true;
    case TreeOp.Insert:
      touched.add(other._id);
      return !other.children;
    default:
      return isSelectionInstruction(instruction);
  }
}
