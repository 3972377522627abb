import { InsRevisionNode, type ModelTreeNode, type RevisionNode, TableCellNode } from "@zorvy/zizove";
import { containsContent } from "../editing/containsContent.ts";
import { cellsInColumnOf } from "../editing/findUndeletions.ts";
import { isTablePart } from "./RevisionCommands.ts";

/**
 * Returns the insertions of rows, columns and tables that can't be rejected, because they contain text of another
 * author that isn't rejected as well.
 */
export function findInsertionsInUse(rejected: readonly RevisionNode[]): RevisionNode[] {
  const resolved = new Set(rejected);
  const isProposed = ({ ins, del }: ModelTreeNode) =>
    ins !== undefined && !resolved.has(ins) && (!del || resolved.has(del));
  const insertions = rejected.filter(
    (revision) => InsRevisionNode.is(revision) && isTablePart(revision.getTreeNode()!),
  );
  const kept = new Set<ModelTreeNode>();
  for (const insertion of insertions) {
    const part = insertion.getTreeNode()!;
    if (kept.has(part) || !containsContent(part, isProposed)) continue;
    for (const node of part instanceof TableCellNode ? cellsInColumnOf(part) : [part]) kept.add(node);
  }
  return insertions.filter((insertion) => kept.has(insertion.getTreeNode()!));
}
