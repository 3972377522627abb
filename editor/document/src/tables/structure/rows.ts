import { logger } from "@zorvy/signals";
import { assertIsDefined } from "@zorvy/utils";
import type { CursorLike, TableCellNode, TableNode, TableRowNode } from "@zorvy/zizove";
import { command } from "../../editing/command.ts";
import type { Side } from "../../editing/PlainCommands.ts";
import { edit } from "../../editing/TrackingSwitch.ts";
import { editorSelection } from "../../places/EditorSelection.ts";
import { startOf } from "../../places/places.ts";
import { countVisible, isWithin, type Lines, selectedRect, type TableRect } from "../../places/TableRect.ts";
import { emptyCellLike, emptyRowLike, shareColumnMarks } from "./newCells.ts";
import { areasEndingBehind, cutOutOfMerges, isStruckOut, reshape } from "./reshape.ts";

/**
 * Inserts empty rows like a row, below or above it, puts the caret into the first and returns them. Merged cells that
 * they stand in grow.
 */
export const insertTableRows = command(
  { actionName: "insertTableRows" },
  (side: Side, target: TableRowNode, count: number): TableRowNode[] => {
    const table = target.table!;
    const index = (target.firstChild as TableCellNode | undefined)?.meta?.rowIndex;
    assertIsDefined(index, "No row cell meta");
    if (!count) return [];
    return reshape(table, true, () => {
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
 * New rows at a line are merged as their model is: below a cell of two rows, every two of them. Above a row of the
 * heading, they belong to that.
 */
function buildInsertedRow(model: TableRowNode, line: number, at: number): TableRowNode {
  const { matrix, rowIndexByRow } = model.table!.meta;
  const row = emptyRowLike(model, isHeadingRow(model.table!, line));
  for (const { positionNode, colStartNode, colSpan, origin } of matrix[rowIndexByRow.get(model)!]!) {
    const isInside = origin.rowIndex < line && line < origin.rowIndex + origin.rows;
    const cell = emptyCellLike(colStartNode, colStartNode.meta!.neighbourAt(origin.rows - 1, 0)!.positionNode);
    cell.colSpan = colSpan;
    cell.rowSpan = colSpan && (isInside || at % origin.rows) ? 0 : 1;
    shareColumnMarks(cell, positionNode);
    row.append(cell);
  }
  return row;
}

/** Inserts rows beside a row, or else as many as are selected beside these. */
export function insertTableRowsAction(side: Side, target?: TableRowNode, count?: number): TableRowNode[] | undefined {
  if (target) return insertTableRows(side, target, count ?? 1);
  const rect = selectedRect();
  if (!rect) return void logger.error("[tableRowsInsertAction] Non-table mode selection state", "action");
  const row = rowsOf(rect.table)[rect.rows[side === "next" ? 1 : 0]]!;
  return insertTableRows(side, row, count ?? countVisible(rect, "rows"));
}

/** Removes the rows that the selection touches, and the table with the last of them. */
export const removeSelectedTableRows = command({ actionName: "removeTableRows" }, () => {
  const rect = selectedRect();
  if (!rect) return logger.warn("[tableRowsRemoveAction] Cant find parent TableNode", "action");
  // Thousands of selected cells would each be looked after at every deletion.
  editorSelection.select([]);
  editorSelection.setCaret(removeRowsOf(rect));
});

/**
 * Removes the rows of a rectangle, within a command, and the table with the last of them. Returns the place behind
 * them.
 */
export function removeRowsOf({ table, rows, columns }: TableRect): CursorLike {
  if (rowsOf(table).every((row, index) => isWithin(rows, index) || isStruckOut(row))) {
    const next = table.nextSibling!;
    edit().deleteElement(table);
    return startOf(next);
  }
  const near = table.meta.matrix[rows[1] + 1] ?? table.meta.matrix[rows[0] - 1]!;
  const next = (near.find(({ gridColumn }) => gridColumn >= columns[0]) ?? near.at(-1))?.positionNode;
  // A merged cell that begins in them would have to stay with its text.
  reshape(table, !areasEndingBehind(table, true, rows).length, () => removeRows(table, rows));
  return startOf(next?.meta?.visibleNode ?? table);
}

/** Whether a rectangle has its rows from the first column to the last. */
export function hasWholeRows({ table, columns }: TableRect): boolean {
  return columns[0] === 0 && columns[1] >= table.meta.colsCount - 1;
}

/**
 * Removes some rows of a table but not all, within a command. A merged cell that reaches out of them keeps its text.
 */
export function removeRows(table: TableNode, rows: Lines): void {
  const doomed = rowsOf(table).slice(rows[0], rows[1] + 1);
  cutOutOfMerges(table, true, rows);
  for (const row of doomed) edit().deleteElement(row);
}

/**
 * Whether the row at an index, which may be that behind the last, belongs to a heading that is repeated on each page.
 */
export function isHeadingRow({ meta }: TableNode, index: number): boolean {
  return meta.matrix[index]?.[0]?.positionNode.tableRow?.styles.getTableRowStyle("tblHeader") === true;
}

export function rowsOf(table: TableNode): TableRowNode[] {
  return [...table.meta.rowIndexByRow.keys()];
}
