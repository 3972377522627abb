import { type TreeInstruction, TreeOp, withRevisionsOf } from "@zorvy/document-editor/editing";
import type { DocumentTree } from "@zorvy/egwalker";
import type { Snapshot } from "@zorvy/zizove";
import { mixIds } from "./mixIds.ts";

/**
 * Returns what marks letters as inserted again. Their author has typed them into a tracked insertion, and somebody who didn't know them has
 * accepted or rejected that. A verdict is only for what its author saw.
 */
export function findStrayLetters(tree: DocumentTree): TreeInstruction[] {
  const stray = tree.strayLetters((properties) => Boolean((properties as Snapshot).ins));
  const runs: { id: string; index: number; end: number; ins: Snapshot }[] = [];
  for (const { id, index, length, proposal } of stray) {
    const [last, ins] = [runs.at(-1), proposal as Snapshot];
    if (last?.id === id && last.end === index && last.ins.id === ins.id) last.end += length;
    else runs.push({ id, index, end: index + length, ins });
  }
  // From the last to the first, as each cut leaves only what is in front of it.
  return runs.reverse().flatMap(({ id, index, end, ins }): TreeInstruction[] => {
    const cutAt = (offset: number) => mixIds(mixIds(id, `qix:${ins.id}`), `qix:${offset.toString(36)}`);
    const piece = cutAt(index);
    const cut: TreeInstruction = [TreeOp.SplitText, id, piece, index, { ins: withRevisionsOf(piece, { ins })!.ins }];
    return end < tree.textOf(id).length ? [[TreeOp.SplitText, id, cutAt(end), end], cut] : [cut];
  });
}
