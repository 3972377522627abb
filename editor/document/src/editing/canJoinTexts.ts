import { compareStructural } from "@zorvy/signals";
import { isSameRevision, type ModelTreeNode, peekOwnStyles, type RevisionNode, TextIdentity } from "@zorvy/zizove";
import { normalizeData, toData } from "../instructions/snapshots.ts";

/** Whether two neighbours are text nodes that can be joined without losing data of the file. */
export function canJoinTexts(first: ModelTreeNode, second: ModelTreeNode): boolean {
  if (!TextIdentity.is(first) || !TextIdentity.is(second)) return false;
  const [a, b] = [peekOwnStyles(first), peekOwnStyles(second)];
  return (
    isOneChange(first.ins, second.ins) &&
    isOneChange(first.del, second.del) &&
    isOneChange(a?.change, b?.change) &&
    isSameData(a?.rPr, b?.rPr) &&
    isSameData(first.unsupported.__source, second.unsupported.__source)
  );
}

/** Whether two formatting records, as nodes or as plain data, are equivalent. */
export function isSameData(a: unknown, b: unknown): boolean {
  return compareStructural(normalizeData(toData(a)), normalizeData(toData(b)));
}

function isOneChange(first: RevisionNode | undefined, second: RevisionNode | undefined): boolean {
  if (!first || !second) return first === second;
  // Comments on a revision refer to its id, and the second id would be lost.
  if (second.root.comments?.getRevisionComment(second.id)) return false;
  return isSameRevision(first, second) && isSameData({ ...toData(first), id: 0 }, { ...toData(second), id: 0 });
}
