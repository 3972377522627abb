import { type NodeRef, type TreeInstruction, TreeOp } from "@zorvy/document-editor/editing";
import { classifySnapshot } from "./classifySnapshot.ts";

/**
 * Returns the texts that instructions cut off to give them or those in front other looks, or to begin a link or a comment there. What others
 * type at the cut just now belongs to the text in front, as it does when one types alone. Behind a link or a comment it stays outside.
 */
export function findOpenCuts(instructions: readonly TreeInstruction[]): Set<NodeRef> {
  const open = new Set<NodeRef>();
  const closed = new Set<NodeRef>();
  /** By each text that is cut, what is cut off from it. */
  const next = new Map<NodeRef, NodeRef | undefined>();
  for (const instruction of instructions) {
    if (instruction[0] === TreeOp.SplitText) {
      const [, text, second] = instruction;
      next.set(second, next.get(text)).set(text, second);
    } else if (instruction[0] === TreeOp.Insert) {
      const second = next.get(instruction[1]);
      const { isMark, isEnd } = second ? classifySnapshot(instruction[2]) : {};
      if (isMark) (isEnd ? closed : open).add(second!);
    } else if (instruction[0] === TreeOp.Update && instruction[2][0] === "styles") {
      for (const text of [instruction[1], next.get(instruction[1])]) if (text) open.add(text);
    }
  }
  for (const text of closed) open.delete(text);
  return open;
}
