import { type NodeRef, type TreeInstruction, TreeOp } from "@zorvy/document-editor/editing";
import { TextRank } from "@zorvy/egwalker";
import { classifySnapshot } from "./classifySnapshot.ts";

/**
 * Returns the texts that instructions cut off to give them or those in front other looks, or to begin or end a link or a comment there, and the
 * ranks of these cuts. What others type at them just now belongs to the text in front, as it does when one types alone. What they put in front of
 * a link or a comment, or behind it, stays outside. Instructions that only fit the document to what was merged cut off nothing but the letters
 * that they mark. Texts that begin a new paragraph have a rank of their own.
 */
export function findCutRanks(instructions: readonly TreeInstruction[], isFitting = false): Map<NodeRef, TextRank> {
  const ranks = new Map<NodeRef, TextRank>();
  /** By each text that is cut, what is cut off from it. */
  const next = new Map<NodeRef, NodeRef | undefined>();
  for (const instruction of instructions) {
    if (instruction[0] === TreeOp.SplitText) {
      const [, text, second] = instruction;
      next.set(second, next.get(text)).set(text, second);
    } else if (instruction[0] === TreeOp.Insert) {
      const second = next.get(instruction[1]);
      const { isMark, isEnd } = second ? classifySnapshot(instruction[2]) : {};
      if (isMark && ranks.get(second!) !== TextRank.MarkEnd)
        ranks.set(second!, isEnd ? TextRank.MarkEnd : TextRank.MarkStart);
    } else if (instruction[0] === TreeOp.Split) {
      if (next.has(instruction[1]) && !ranks.has(instruction[1])) ranks.set(instruction[1], TextRank.ParagraphCut);
    } else if (instruction[0] === TreeOp.Update && isFitting) {
      if (next.has(instruction[1])) ranks.set(instruction[1], TextRank.Close);
    } else if (instruction[0] === TreeOp.Update && instruction[2][0] === "styles") {
      for (const text of [instruction[1], next.get(instruction[1])])
        if (text && !ranks.has(text)) ranks.set(text, TextRank.OpenCut);
    }
  }
  return ranks;
}
