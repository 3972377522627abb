import { logger } from "@zorvy/signals";
import { assertIsDefined } from "@zorvy/utils";
import type { CursorLike, TableCellNode, TableNode, TableRowNode } from "@zorvy/zizove";
import { command } from "../../editing/command.ts";
import type { Side } from "../../editing/PlainCommands.ts";
import { edit } from "../../editing/TrackingSwitch.ts";
import { editorSelection } from "../../positions/EditorSelection.ts";
import { startOf } from "../../positions/positions.ts";
import {
  countVisibleLines,
  type IndexRange,
  isIndexInRange,
  selectedRect,
  type TableRect,
} from "../../positions/TableRect.ts";
import {
  changeTableStructure,
  detachFromMergedCells,
  isDeletionTracked,
  mergedCellsEndingAfter,
} from "./changeTableStructure.ts";
import { copyColumnRevisions, emptyCellLike, emptyRowLike } from "./newCells.ts";

/**
 * Inserts empty rows with the formatting of `target` next to it, moves the caret into the first, and returns them.
 * Merged cells across the position grow.
 */
export const insertTableRows = command(
  { actionName: "insertTableRows" },
  (side: Side, target: TableRowNode, count: number): TableRowNode[] => {
    const table = target.table!;
    const index = (target.firstChild as TableCellNode | undefined)?.meta?.rowIndex;
    assertIsDefined(index, "No row cell meta");
    if (!count) return [];
    return changeTableStructure(table, true, () => {
      const line = side === "next" ? index + 1 : index;
      const rows = Array.from({ length: count }, (_, at) => buildInsertedRow(target, line, at));
      for (const row of side === "next" ? rows.toReversed() : rows) edit().addToElement(target, row, side);
      const places = table.meta.matrix[line]!;
      editorSelection.setCaret(startOf((places.find(({ isVisible }) => isVisible) ?? places[0]!).visibleNode));
      return rows;
    });
  },
);

/**
 * Merges the cells of new rows like those of their model: next to a cell that spans two rows, each pair of new rows is
 * merged. Rows inserted above a repeated header row are repeated as well.
 */
function buildInsertedRow(model: TableRowNode, line: number, at: number): TableRowNode {
  const { matrix, rowIndexByRow } = model.table!.meta;
  const row = emptyRowLike(model, isHeadingRow(model.table!, line));
  for (const { positionNode, colStartNode, colSpan, origin } of matrix[rowIndexByRow.get(model)!]!) {
    const isInside = origin.rowIndex < line && line < origin.rowIndex + origin.rows;
    const cell = emptyCellLike(colStartNode, colStartNode.meta!.neighbourAt(origin.rows - 1, 0)!.positionNode);
    cell.colSpan = colSpan;
    cell.rowSpan = colSpan && (isInside || at % origin.rows) ? 0 : 1;
    copyColumnRevisions(cell, positionNode);
    row.append(cell);
  }
  return row;
}

/**
 * Inserts rows next to `target` or, if that is missing, next to the selected rows, by default as many as are selected.
 */
export function insertTableRowsAction(side: Side, target?: TableRowNode, count?: number): TableRowNode[] | undefined {
  if (target) return insertTableRows(side, target, count ?? 1);
  const rect = selectedRect();
  if (!rect) return void logger.error("[tableRowsInsertAction] Non-table mode selection state", "action");
  const row = rowsOf(rect.table)[rect.rows[side === "next" ? 1 : 0]]!;
  return insertTableRows(side, row, count ?? countVisibleLines(rect, "rows"));
}

/** Deletes the rows that the selection touches. If none is left, deletes the table. */
export const removeSelectedTableRows = command({ actionName: "removeTableRows" }, () => {
  const rect = selectedRect();
  if (!rect) return logger.warn("[tableRowsRemoveAction] Cant find parent TableNode", "action");
  // Clears the selection first, because each deletion would update thousands of selected cells.
  editorSelection.select([]);
  editorSelection.setCaret(removeRowsOf(rect));
});

/**
 * Deletes the rows of a rectangle, within a command. If none is left, deletes the table. Returns the position after
 * them.
 */
export function removeRowsOf({ table, rows, columns }: TableRect): CursorLike {
  if (rowsOf(table).every((row, index) => isIndexInRange(rows, index) || isDeletionTracked(row))) {
    const next = table.nextSibling!;
    edit().deleteElement(table);
    return startOf(next);
  }
  const near = table.meta.matrix[rows[1] + 1] ?? table.meta.matrix[rows[0] - 1]!;
  const next = (near.find(({ gridColumn }) => gridColumn >= columns[0]) ?? near.at(-1))?.positionNode;
  // A merged cell that begins in the rows can't be part of a tracked deletion, because its text stays.
  changeTableStructure(table, !mergedCellsEndingAfter(table, true, rows).length, () => removeRows(table, rows));
  return startOf(next?.meta?.visibleNode ?? table);
}

/** Whether a rectangle spans all columns of its table. */
export function hasWholeRows({ table, columns }: TableRect): boolean {
  return columns[0] === 0 && columns[1] >= table.meta.colsCount - 1;
}

/**
 * Deletes some rows of a table but not all, within a command. A merged cell that extends beyond the rows keeps its
 * text.
 */
export function removeRows(table: TableNode, rows: IndexRange): void {
  const doomed = rowsOf(table).slice(rows[0], rows[1] + 1);
  detachFromMergedCells(table, true, rows);
  for (const row of doomed) edit().deleteElement(row);
}

/** Whether the row at an index is repeated on each page. The index may be after the last row. */
export function isHeadingRow({ meta }: TableNode, index: number): boolean {
  return meta.matrix[index]?.[0]?.positionNode.tableRow?.styles.getTableRowStyle("tblHeader") === true;
}

export function rowsOf(table: TableNode): TableRowNode[] {
  return [...table.meta.rowIndexByRow.keys()];
}
