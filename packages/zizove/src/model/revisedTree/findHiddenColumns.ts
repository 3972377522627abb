import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import { isHiddenByRevision } from "../revisions/isHiddenByRevision.ts";
import { firstGridColumnOf } from "../tables/firstGridColumnOf.ts";
import type { TableRowNode } from "../tables/TableRowNode.ts";

const none: ReadonlySet<number> = new Set();

/** Returns the hidden columns of a table. A column is hidden if any of its cells is. */
export function findHiddenColumns(table: ModelTreeNode): ReadonlySet<number> {
  let hidden: Set<number> | undefined;
  for (let row = table.head!.nextSibling; row && row !== table.tail; row = row.nextSibling) {
    let column = firstGridColumnOf(row as TableRowNode);
    for (let cell = row.head?.nextSibling; cell && cell !== row.tail; cell = cell.nextSibling, column++) {
      if (isHiddenByRevision(cell)) (hidden ??= new Set()).add(column);
    }
  }
  return hidden ?? none;
}
