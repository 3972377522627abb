import { type NodeRef, type TreeInstruction, TreeOp, withRevisionsOf } from "@zorvy/document-editor/editing";
import type { DocumentTree } from "@zorvy/egwalker";
import { modelNodeRegistry, type Snapshot } from "@zorvy/zizove";

/**
 * Returns what marks letters of a text as inserted again. Their author has written them into a tracked insertion, and somebody who
 * didn't know them has accepted or rejected that. Pages that do so at once cut the text twice at the same places, which changes nothing.
 */
export function markStrayLetters(tree: DocumentTree, id: NodeRef): TreeInstruction[] {
  const runs: { start: number; end: number; ins: Snapshot }[] = [];
  for (const { index, length, proposal } of tree.strayLettersOf(id)) {
    const [last, ins] = [runs.at(-1), proposal as Snapshot];
    if (last?.end === index && last.ins.id === ins.id) last.end += length;
    else runs.push({ start: index, end: index + length, ins });
  }
  if (!runs.length) return [];
  const { length } = tree.textOf(id);
  // From the last to the first, as each cut leaves only what is in front of it.
  return runs.reverse().flatMap(({ start, end, ins }): TreeInstruction[] => {
    const [piece, rest] = [modelNodeRegistry.getNextId(), modelNodeRegistry.getNextId()];
    const cut: TreeInstruction = [TreeOp.SplitText, id, piece, start, { ins: withRevisionsOf(piece, { ins })!.ins }];
    return end < length ? [[TreeOp.SplitText, id, rest, end], cut] : [cut];
  });
}
