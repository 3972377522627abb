import { logger } from "@zorvy/signals";
import type { TableCellNode, TableNode } from "@zorvy/zizove";
import { editorSelection } from "../positions/EditorSelection.ts";
import { rangesOfRect, type TableRect } from "../positions/TableRect.ts";

/** Selects the cells of a rectangle. */
export function selectRect(rect: TableRect): void {
  editorSelection.select(rangesOfRect(rect));
}

/** Selects the column of a cell. If the top cell of the column is merged, selects all columns of that cell. */
export function selectTableColumn(cell: TableCellNode): void {
  const { meta } = cell;
  if (!meta) return void logger.warn("cellNode.meta is undefined when selecting table col", "action");
  const { gridColumn, columns } = meta.grid.metaAt(0, meta.gridColumn)?.origin ?? { ...meta, columns: 1 };
  selectRect({ ...wholeOf(cell.table!), columns: [gridColumn, gridColumn + columns - 1] });
}

/**
 * Selects the row of a cell. If the first cell of the row is merged with cells above, selects the row in which it
 * begins.
 */
export function selectTableRow(cell: TableCellNode): void {
  const { meta } = cell;
  if (!meta) return void logger.warn("cellNode.meta is undefined when selecting table row", "action");
  const { rowIndex } = meta.grid.matrix[meta.rowIndex]![0]!.origin;
  selectRect({ ...wholeOf(cell.table!), rows: [rowIndex, rowIndex] });
}

export function selectTable(table: TableNode): void {
  selectRect(wholeOf(table));
}

function wholeOf(table: TableNode): TableRect {
  return { table, rows: [0, table.meta.rowsCount - 1], columns: [0, Infinity] };
}
