import { type NodeRef, REMOVED, type TreeInstruction, TreeOp, withRevisionsOf } from "@zorvy/document-editor/editing";
import type { DocumentTree } from "@zorvy/egwalker";
import { compareStructural } from "@zorvy/signals";
import { modelNodeRegistry, type Snapshot } from "@zorvy/zizove";

/**
 * Returns what marks letters of a text as their author has left them, where somebody who didn't know them has accepted, rejected or struck
 * out the text. From what is struck out they are cut off on both sides, also at its ends, as others may be joined with it there. Pages that
 * do so at once cut it twice at the same places, which changes nothing.
 */
export function markStrayLetters(tree: DocumentTree, id: NodeRef): TreeInstruction[] {
  const runs: { start: number; end: number; marks: Snapshot }[] = [];
  for (const { index, length, proposal, isUnproposed, isUnstruck, strike } of tree.strayLettersOf(id)) {
    const ins = isUnproposed ? REMOVED : proposal;
    const del = isUnstruck ? REMOVED : strike;
    const marks: Snapshot = { ...(ins !== undefined && { ins }), ...(del !== undefined && { del }) };
    const last = runs.at(-1);
    if (last?.end === index && compareStructural(last.marks, marks)) last.end += length;
    else runs.push({ start: index, end: index + length, marks });
  }
  // From the last to the first, as each cut leaves only what is in front of it.
  let { length } = runs.length ? tree.textOf(id) : "";
  // What is deleted goes by itself once it has no letters.
  const isKept = tree.getNode(id)?.isKept;
  return runs.reverse().flatMap(({ start, end, marks }): TreeInstruction[] => {
    const [piece, rest] = [modelNodeRegistry.getNextId(), modelNodeRegistry.getNextId()];
    const isAtEnd = end === length;
    length = start;
    const own = Object.entries(withRevisionsOf(piece, marks)!);
    // The cut itself doesn't say so, or it would mark what comes to stand behind it when the letters go.
    const cut: TreeInstruction[] = [
      [TreeOp.SplitText, id, piece, start],
      ...own.map(([key, value]): TreeInstruction => [TreeOp.Update, piece, [key], value]),
    ];
    // A cut at the very end would take along what others join with the text there, and an accepted text is joined.
    if (!("del" in marks || marks.ins === REMOVED)) return isAtEnd ? cut : [[TreeOp.SplitText, id, rest, end], ...cut];
    const empty = isKept ? [...(isAtEnd ? [rest] : []), ...(start === 0 ? [id] : [])] : [];
    return [[TreeOp.SplitText, id, rest, end], ...cut, ...empty.map((text): TreeInstruction => [TreeOp.Delete, text])];
  });
}
