import { isStep, type NodeRef, type TreeInstruction, TreeOp } from "@zorvy/document-editor/editing";
import type { Snapshot } from "@zorvy/zizove";

/**
 * Returns the fields that instructions bring up to date, by the index at which that begins. Each update takes away what the one before has
 * written, so undoing that one would only put older results beside the latest ones. Whoever undoes that he has made a field means all of it.
 */
export function findFieldUpdates(instructions: readonly TreeInstruction[]): Map<number, NodeRef> {
  const made = new Set(instructions.flatMap(([op, , node]) => (op === TreeOp.Insert ? (node as Snapshot)._id : [])));
  const updates = new Map<number, NodeRef>();
  for (const [index, instruction] of instructions.entries()) {
    if (instruction[0] !== TreeOp.Empty || isStep(instruction) || !("updated" in instruction[1])) continue;
    if (!made.has(instruction[1].updated)) updates.set(index, instruction[1].updated);
  }
  return updates;
}
