import { type ModelTreeNode, type Snapshot, TableCellNode, TableIdentity, TableRowIdentity } from "@zorvy/zizove";
import { toData, withRevisionsOf } from "../instructions/snapshots.ts";
import { holdsWords } from "./holdsWords.ts";

/**
 * Returns which rows, columns and tables must be marked anew so that the words in a node stay once all tracked
 * deletions are accepted, each with the deletion that it gets, if any. Of a table, the rows without such words stay
 * deleted; a column is all its cells.
 */
export function undeletionsAround(node: ModelTreeNode): Map<ModelTreeNode, Snapshot | undefined> {
  const marks = new Map<ModelTreeNode, Snapshot | undefined>();
  const deleted: ModelTreeNode[] = [];
  for (let above: ModelTreeNode | undefined = node; above; above = above.parent) if (above.del) deleted.push(above);
  if (!deleted.length || !holdsWords(node)) return marks;
  for (const part of deleted) {
    if (part instanceof TableCellNode) for (const cell of columnOf(part)) marks.set(cell, undefined);
    else if (TableRowIdentity.is(part)) marks.set(part, undefined);
    else if (TableIdentity.is(part)) {
      marks.set(part, undefined);
      const del = toData(part.del);
      for (const row of part.stableChildren)
        if (!row.del && !holdsWords(row)) marks.set(row, withRevisionsOf(row._id, { del })!.del);
    }
  }
  return marks;
}

/**
 * All cells of the column in which one stands, and of those that merged cells hold together with that: they go or stay
 * as one.
 */
export function columnOf({ meta, table }: TableCellNode): TableCellNode[] {
  const { matrix, mergeCrossingIxs } = table!.meta;
  let [first, last] = [meta!.gridColumn, meta!.gridColumn];
  while (mergeCrossingIxs.columns.has(first)) first--;
  while (mergeCrossingIxs.columns.has(last + 1)) last++;
  return matrix.flatMap((row) =>
    row.flatMap(({ gridColumn, positionNode }) => (gridColumn >= first && gridColumn <= last ? positionNode : [])),
  );
}
