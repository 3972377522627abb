import { isStep, type TreeInstruction, TreeOp } from "@zorvy/document-editor/editing";

/** What an event does with tracked changes, if that is what it is for. It may accept some for the sake of others that it rejects. */
export function verdictsIn(ops: readonly TreeInstruction[] = []): ("accept" | "reject")[] {
  return ops.flatMap((op) => (op[0] === TreeOp.Empty && !isStep(op) && "verdict" in op[1] ? op[1].verdict : []));
}
