/*
 * Walks the rows from top to bottom with a running grid column, and resets a span to 1 if the cell
 * is first in its row or lies past the end of the row above.
 */
import { logger } from "@zorvy/signals";
import { TableCellIdentity, TableRowIdentity } from "../../common/identities.ts";
import { firstGridColumnOf } from "./firstGridColumnOf.ts";
import type { TableNode } from "./TableNode.ts";

/** Splits off cells that are marked as continuing another cell where there is none. */
export function repairOrphanMergeContinuations(table: TableNode): void {
  let normalizedCount = 0;
  let previousEnd = 0;
  for (let row = table.firstChild; row; row = row.nextSibling) {
    if (!TableRowIdentity.is(row)) continue;
    const start = firstGridColumnOf(row);
    let column = start;
    for (let cell = row.firstChild; cell; cell = cell.nextSibling) {
      if (!TableCellIdentity.is(cell)) continue;
      if (cell.continuesLeft && column === start) {
        cell.colSpan = 1;
        normalizedCount++;
      }
      // The first row compares with 0, so nothing in it can continue upwards. Below a row that
      // ends at 2, a cell at column 2 is split off.
      if (cell.continuesAbove && column >= previousEnd) {
        cell.rowSpan = 1;
        normalizedCount++;
      }
      // Further columns in compact form have no nodes, so they are added here.
      column += 1 + (row.compactGridSpanFor(cell)?.count ?? 0);
    }
    previousEnd = column;
  }
  // A cell that fails both checks counts twice.
  if (!normalizedCount) return;
  const additional = { tableId: table._id, normalizedCount };
  logger.warn("Imported table cells continue a merge with no cell to merge with", "model", { additional });
}
