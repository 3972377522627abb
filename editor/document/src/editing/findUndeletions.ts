import { type ModelTreeNode, type Snapshot, TableCellNode, TableIdentity, TableRowIdentity } from "@zorvy/zizove";
import { renewRevisionIds, toData } from "../instructions/snapshots.ts";
import { containsContent } from "./containsContent.ts";

/**
 * Finds what must change so that the text in a node remains when all tracked deletions are accepted. Returns rows,
 * cells and tables around the node, each with its new deletion, or `undefined` to remove the deletion. Rows without
 * such text remain deleted. A column is represented by all its cells.
 */
export function findUndeletions(node: ModelTreeNode): Map<ModelTreeNode, Snapshot | undefined> {
  const marks = new Map<ModelTreeNode, Snapshot | undefined>();
  const deleted: ModelTreeNode[] = [];
  for (let above: ModelTreeNode | undefined = node; above; above = above.parent) if (above.del) deleted.push(above);
  if (!deleted.length || !containsContent(node)) return marks;
  for (const part of deleted) {
    if (part instanceof TableCellNode) for (const cell of cellsInColumnOf(part)) marks.set(cell, undefined);
    else if (TableRowIdentity.is(part)) marks.set(part, undefined);
    else if (TableIdentity.is(part)) {
      marks.set(part, undefined);
      const del = toData(part.del);
      for (const row of part.stableChildren)
        if (!row.del && !containsContent(row)) marks.set(row, renewRevisionIds(row._id, { del })!.del);
    }
  }
  return marks;
}

/**
 * Returns all cells of the column of a cell, and of the columns that merged cells connect with it: they are deleted or
 * kept together.
 */
export function cellsInColumnOf({ meta, table }: TableCellNode): TableCellNode[] {
  const { matrix, mergeCrossingIxs } = table!.meta;
  let [first, last] = [meta!.gridColumn, meta!.gridColumn];
  while (mergeCrossingIxs.columns.has(first)) first--;
  while (mergeCrossingIxs.columns.has(last + 1)) last++;
  return matrix.flatMap((row) =>
    row.flatMap(({ gridColumn, positionNode }) => (gridColumn >= first && gridColumn <= last ? positionNode : [])),
  );
}
