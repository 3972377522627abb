import { logger } from "@zorvy/signals";
import { sum } from "@zorvy/utils";
import { firstGridColumnOf, type TableCellNode, type TableNode, type TableRowNode } from "@zorvy/zizove";
import { command } from "../../editing/command.ts";
import type { Side } from "../../editing/PlainCommands.ts";
import { edit, trackingSwitch } from "../../editing/TrackingSwitch.ts";
import { availableWidth, validGridOf } from "../../positions/availableWidth.ts";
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
  canTrackGrid,
  changeTableStructure,
  cutsMergedCell,
  detachFromMergedCells,
  isDeletionTracked,
} from "./changeTableStructure.ts";
import { deleteTable } from "./deleteTable.ts";
import { narrowWidestColumns, setGrid } from "./grid.ts";
import { copyColumnRevisions, emptyCellLike } from "./newCells.ts";
import { rowsOf } from "./rows.ts";
import { crossesMergedCell } from "./spans.ts";

/**
 * Inserts empty columns on one side of a rectangle, by default as many as it has, and moves the caret there. Returns
 * the new cells by the cells that they are next to. Merged cells across the position grow; while changes are tracked,
 * nothing is inserted there.
 */
export const insertTableColumns = command(
  { actionName: "insertTableColumns" },
  (side: Side, rect: TableRect, count: number = countVisibleLines(rect, "columns")) => {
    const { table } = rect;
    const column = rect.columns[side === "next" ? 1 : 0];
    const line = { isRowAxis: false, index: side === "next" ? column + 1 : column };
    const added = new Map<TableCellNode, TableCellNode[]>();
    if (!count || (crossesMergedCell(table, line) && trackingSwitch.isTracking)) return added;
    changeTableStructure(table, canTrackGrid(), () => {
      const { meta } = table;
      const grid = widenedGrid(table, column, count);
      for (const [row, index] of meta.rowIndexByRow) {
        const position = meta.metaAt(index, column);
        if (!position) resizeGap(row, column, count);
        else {
          const cells = Array.from({ length: count }, () => emptyCellLike(position.visibleNode, position.rowStartNode));
          const { origin } = position;
          const isInside = origin.gridColumn < line.index && line.index < origin.gridColumn + origin.columns;
          // If the neighbour's merged cell grows, it covers the new cells from the left. Otherwise they are covered
          // from above if the neighbour is.
          const spans = isInside ? { colSpan: 0 } : { rowSpan: origin.rowIndex < index ? 0 : 1 };
          for (const cell of cells) Object.assign(cell, spans);
          added.set(position.positionNode, cells);
        }
      }
      for (const [neighbour, cells] of added) {
        for (const cell of side === "next" ? cells.toReversed() : cells) edit().addToElement(neighbour, cell, side);
      }
      setGrid(table, grid);
      const neighbour = meta.metaAt(rect.rows[0], column)?.positionNode;
      const owner = (added.get(neighbour!) ?? added.values().next().value)?.[0];
      if (owner) editorSelection.setCaret(startOf(owner.meta!.visibleNode));
      else logger.warn("[tableColsInsertCommand] Cant find next caret owner node", "command");
    });
    return added;
  },
);

/**
 * Splits the first columns into parts of the given widths, within a command. Existing cells keep their width and span
 * all parts of their columns, so there is nothing to track.
 */
export function divideColumns(table: TableNode, widths: readonly (readonly number[])[]): void {
  const { meta } = table;
  const rest = validGridOf(table)?.slice(widths.length);
  const grid = rest && [...widths.flat(), ...rest];
  const divided = widths.flatMap((parts, column) => {
    const places = meta.matrix.map((_, row) => meta.metaAt(row, column));
    return parts.length > 1 ? { column, count: parts.length - 1, places } : [];
  });
  if (!divided.length) return;
  trackingSwitch.run({ revisionsDisabled: true }, () => {
    for (const { column, count, places } of divided.toReversed()) {
      for (const [row, index] of meta.rowIndexByRow) if (!places[index]) resizeGap(row, column, count);
    }
    // Other renderers identify new columns by their order in each row, so columns without a cell in some rows come
    // last.
    const countCells = ({ places }: (typeof divided)[number]) => places.filter(Boolean).length;
    for (const { count, places } of divided.sort((a, b) => countCells(b) - countCells(a))) {
      for (const position of places) {
        for (let added = 0; position && added < count; added++) {
          const cell = emptyCellLike(position.visibleNode, position.rowStartNode);
          cell.colSpan = 0;
          copyColumnRevisions(cell, position.positionNode);
          edit().addToElement(position.positionNode, cell);
        }
      }
    }
    setGrid(table, grid);
  });
}

/**
 * Returns the widths after inserting columns as wide as their neighbour. The table grows up to the margin. What is
 * missing is taken from the neighbour, until it is as wide as the average column, and then from the widest ones.
 */
function widenedGrid(table: TableNode, column: number, count: number): number[] | undefined {
  const grid = validGridOf(table);
  if (!grid) return undefined;
  const space = Math.max(sum(grid), availableWidth(table) - table.indent);
  const width = grid[column]!;
  const missing = Math.max(sum(grid) + count * width - space, 0);
  const average = space / (grid.length + count);
  const shared = Math.min(width, Math.max(width - missing / (count + 1), average));
  return narrowWidestColumns(grid.toSpliced(column, 1, ...Array<number>(count + 1).fill(shared)), space);
}

/** If the table was as wide as the text around it, widens the remaining columns to the previous total width. */
function restoreFullWidth(table: TableNode, grid: readonly number[], width: number): readonly number[] {
  const isFull = width > availableWidth(table) - table.indent - 1;
  return isFull ? grid.map((column) => (column * width) / sum(grid)) : grid;
}

/**
 * For a row without a cell in an inserted or deleted column, adjusts the number of columns that it skips on that side.
 */
function resizeGap(row: TableRowNode, column: number, count: number): void {
  const [gap, width] =
    column < firstGridColumnOf(row) ? (["gridBefore", "wBefore"] as const) : (["gridAfter", "wAfter"] as const);
  const size = row.styles.ownStyles.getOwnTableRowStyle(gap);
  if (size) trackingSwitch.plain.updateTableRowStyles(row, { [gap]: size + count || undefined, [width]: undefined });
}

/** Deletes the columns that the selection touches. If none is left, deletes the table. */
export const removeSelectedTableColumns = command({ actionName: "removeTableColumns" }, () => {
  const rect = selectedRect();
  if (!rect) return;
  const { table, rows, columns } = rect;
  const kept = table.meta.matrix.map((row) =>
    row.filter(
      ({ gridColumn, positionNode }) => !isIndexInRange(columns, gridColumn) && !isDeletionTracked(positionNode),
    ),
  );
  const near = kept.find((row, index) => index >= rows[0] && row.length) ?? kept.findLast((row) => row.length);
  if (!near) return void deleteTable(table);
  const next = (near.find(({ gridColumn }) => gridColumn > columns[1]) ?? near.at(-1)!).positionNode;
  const isTrackable = canTrackGrid() && !cutsMergedCell(table, false, columns) && kept.every((row) => row.length);
  // Clears the selection first, because each deletion would update thousands of selected cells.
  editorSelection.select([]);
  changeTableStructure(table, isTrackable, () => removeColumns(table, columns));
  editorSelection.setCaret(startOf(next.meta!.visibleNode));
});

/**
 * Deletes some columns of a table but not all, within a command. Also deletes rows that have no other cells. A merged
 * cell that extends beyond the columns keeps its text.
 */
export function removeColumns(table: TableNode, columns: IndexRange): void {
  const grid = validGridOf(table);
  const kept = grid && [...grid];
  detachFromMergedCells(table, false, columns);
  const { meta } = table;
  const rows = rowsOf(table);
  const doomed = [];
  for (let column = columns[1]; column >= columns[0]; column--) {
    doomed.push({ column, cells: rows.map((_, index) => meta.metaAt(index, column)?.positionNode) });
  }
  let isChanged = false;
  for (const { column, cells } of doomed) {
    edit().deleteColumn(cells.filter((cell) => cell !== undefined));
    // Tracked deletions keep the column.
    if (cells.some((cell) => cell && !cell.destroyed)) continue;
    for (const [index, row] of rows.entries()) if (!cells[index]) resizeGap(row, column, -1);
    kept?.splice(column, 1);
    isChanged = true;
  }
  if (isChanged) setGrid(table, kept && restoreFullWidth(table, kept, sum(grid!)));
  for (const row of rows) if (!row.firstChild) trackingSwitch.plain.deleteElement(row);
}
