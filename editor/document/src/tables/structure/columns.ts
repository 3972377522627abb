import { logger } from "@zorvy/signals";
import { sum } from "@zorvy/utils";
import { firstGridColumnOf, type TableCellNode, type TableNode, type TableRowNode } from "@zorvy/zizove";
import { command } from "../../editing/command.ts";
import type { Side } from "../../editing/PlainCommands.ts";
import { edit, trackingSwitch } from "../../editing/TrackingSwitch.ts";
import { availableWidth, soundGridOf } from "../../places/availableWidth.ts";
import { editorSelection } from "../../places/EditorSelection.ts";
import { startOf } from "../../places/places.ts";
import { countVisible, isWithin, type Lines, selectedRect, type TableRect } from "../../places/TableRect.ts";
import { deleteTable } from "./deleteTable.ts";
import { narrowGrid, setGrid } from "./grid.ts";
import { emptyCellLike, shareColumnMarks } from "./newCells.ts";
import { cutOutOfMerges, isAcrossMerge, isStruckOut, reshape, tracksGrid } from "./reshape.ts";
import { rowsOf } from "./rows.ts";
import { crossesMerge } from "./spans.ts";

/**
 * Inserts empty columns to the right or the left of a rectangle, as many as it has unless told otherwise, and puts the
 * caret there. Returns the new cells by those beside which they stand. Merged cells that the columns stand in grow;
 * while changes are tracked nothing is inserted there.
 */
export const insertTableColumns = command(
  { actionName: "insertTableColumns" },
  (side: Side, rect: TableRect, count: number = countVisible(rect, "columns")) => {
    const { table } = rect;
    const column = rect.columns[side === "next" ? 1 : 0];
    const line = { isRowAxis: false, index: side === "next" ? column + 1 : column };
    const added = new Map<TableCellNode, TableCellNode[]>();
    if (!count || (crossesMerge(table, line) && trackingSwitch.isTracking)) return added;
    reshape(table, tracksGrid(), () => {
      const { meta } = table;
      const grid = widenedGrid(table, column, count);
      for (const [row, index] of meta.rowIndexByRow) {
        const place = meta.metaAt(index, column);
        if (!place) resizeGap(row, column, count);
        else {
          const cells = Array.from({ length: count }, () => emptyCellLike(place.visibleNode, place.rowStartNode));
          const { origin } = place;
          const isInside = origin.gridColumn < line.index && line.index < origin.gridColumn + origin.columns;
          // The new cells are covered from the left where their neighbour's merged cell grows, or else from above as
          // that is.
          const spans = isInside ? { colSpan: 0 } : { rowSpan: origin.rowIndex < index ? 0 : 1 };
          for (const cell of cells) Object.assign(cell, spans);
          added.set(place.positionNode, cells);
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
 * Divides the first columns into parts of some widths, within a command. The cells of all rows stay as wide as they
 * are, over all parts of their columns, so there is nothing to track.
 */
export function divideColumns(table: TableNode, widths: readonly (readonly number[])[]): void {
  const { meta } = table;
  const rest = soundGridOf(table)?.slice(widths.length);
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
    // Other pages know new columns by their order in each row, so those that some rows leave out come last.
    const countCells = ({ places }: (typeof divided)[number]) => places.filter(Boolean).length;
    for (const { count, places } of divided.sort((a, b) => countCells(b) - countCells(a))) {
      for (const place of places) {
        for (let added = 0; place && added < count; added++) {
          const cell = emptyCellLike(place.visibleNode, place.rowStartNode);
          cell.colSpan = 0;
          shareColumnMarks(cell, place.positionNode);
          edit().addToElement(place.positionNode, cell);
        }
      }
    }
    setGrid(table, grid);
  });
}

/** New columns are as wide as their model. The table grows as far as there is room, and then all columns give way. */
function widenedGrid(table: TableNode, column: number, count: number): number[] | undefined {
  const grid = soundGridOf(table);
  if (!grid) return undefined;
  const widths = grid.toSpliced(column, 0, ...Array<number>(count).fill(grid[column] ?? grid.at(-1)!));
  return narrowGrid(widths, Math.max(sum(grid), availableWidth(table) - table.indent));
}

/** Widens the columns that are left to those that there were, if the table was as wide as the text around it. */
function fillWidth(table: TableNode, grid: readonly number[], width: number): readonly number[] {
  const isFull = width > availableWidth(table) - table.indent - 1;
  return isFull ? grid.map((column) => (column * width) / sum(grid)) : grid;
}

/** A row has no cell in a column that comes or goes: it leaves so many more columns empty on that side. */
function resizeGap(row: TableRowNode, column: number, count: number): void {
  const [gap, width] =
    column < firstGridColumnOf(row) ? (["gridBefore", "wBefore"] as const) : (["gridAfter", "wAfter"] as const);
  const size = row.styles.ownStyles.getOwnTableRowStyle(gap);
  if (size) trackingSwitch.plain.updateTableRowStyles(row, { [gap]: size + count || undefined, [width]: undefined });
}

/** Removes the columns that the selection touches, and the table with the last of them. */
export const removeSelectedTableColumns = command({ actionName: "removeTableColumns" }, () => {
  const rect = selectedRect();
  if (!rect) return;
  const { table, rows, columns } = rect;
  const kept = table.meta.matrix.map((row) =>
    row.filter(({ gridColumn, positionNode }) => !isWithin(columns, gridColumn) && !isStruckOut(positionNode)),
  );
  const near = kept.find((row, index) => index >= rows[0] && row.length) ?? kept.findLast((row) => row.length);
  if (!near) return void deleteTable(table);
  const next = (near.find(({ gridColumn }) => gridColumn > columns[1]) ?? near.at(-1)!).positionNode;
  const isTrackable = tracksGrid() && !isAcrossMerge(table, false, columns) && kept.every((row) => row.length);
  // Thousands of selected cells would each be looked after at every deletion.
  editorSelection.select([]);
  reshape(table, isTrackable, () => removeColumns(table, columns));
  editorSelection.setCaret(startOf(next.meta!.visibleNode));
});

/**
 * Removes some columns of a table but not all, within a command, and with them the rows that have no other cells. A
 * merged cell that reaches out of them keeps its text.
 */
export function removeColumns(table: TableNode, columns: Lines): void {
  const grid = soundGridOf(table);
  const kept = grid && [...grid];
  cutOutOfMerges(table, false, columns);
  const { meta } = table;
  const rows = rowsOf(table);
  const doomed = [];
  for (let column = columns[1]; column >= columns[0]; column--) {
    doomed.push({ column, cells: rows.map((_, index) => meta.metaAt(index, column)?.positionNode) });
  }
  let isChanged = false;
  for (const { column, cells } of doomed) {
    edit().deleteColumn(cells.filter((cell) => cell !== undefined));
    // A tracked deletion leaves the column in its place.
    if (cells.some((cell) => cell && !cell.destroyed)) continue;
    for (const [index, row] of rows.entries()) if (!cells[index]) resizeGap(row, column, -1);
    kept?.splice(column, 1);
    isChanged = true;
  }
  if (isChanged) setGrid(table, kept && fillWidth(table, kept, sum(grid!)));
  for (const row of rows) if (!row.firstChild) trackingSwitch.plain.deleteElement(row);
}
