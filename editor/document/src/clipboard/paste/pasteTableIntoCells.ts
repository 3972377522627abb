import type { Snapshot, TableCellNode, TableNode } from "@zorvy/zizove";
import { edit } from "../../editing/TrackingSwitch.ts";
import { normalizeData, toData } from "../../instructions/snapshots.ts";
import { editorSelection } from "../../positions/EditorSelection.ts";
import {
  gridPositionsIn,
  gridPositionsOf,
  type IndexRange,
  selectedRect,
  type TableRect,
  visibleCellsIn,
} from "../../positions/TableRect.ts";
import { selectRect } from "../../tables/selectRect.ts";
import { changeTableStructure } from "../../tables/structure/changeTableStructure.ts";
import { insertTableColumns } from "../../tables/structure/columns.ts";
import { hasWholeRows, insertTableRows, rowsOf } from "../../tables/structure/rows.ts";
import {
  applySpanChanges,
  crossesMergedCell,
  type SpanChange,
  splitMergedCellsAlongLine,
} from "../../tables/structure/spans.ts";
import { contentRangeOf, deleteRange } from "../../typing/deleteRange.ts";
import { type Fragment, newParagraph } from "../Fragment.ts";
import { rowPositionAtCaret } from "../rowPositionAtCaret.ts";
import { cellsOf, copiedColumnCountOf, fitRows } from "./fitRows.ts";
import { renewIds } from "./nodeIds.ts";

/** Returns a cell of a fragment by row and column, or `undefined` in the gaps of a row. */
type Cells = (row: number, column: number) => Snapshot | undefined;

/** Rows that were inserted into a table for a copy, and the copy adapted to them. */
export interface NewRows extends TableRect {
  readonly copied: Snapshot;
}

/** The members of a cell's formatting that don't depend on its position. */
const cellLook = ["shd", "tcBorders", "vAlign", "textDirection", "tcMar"];

/** Whether a table has a cell at every position in the given rows. */
export function canFillCells({ meta }: TableNode, rows: IndexRange = [0, Infinity]): boolean {
  return meta.matrix
    .slice(rows[0], rows[1] + 1)
    .every(
      (row) =>
        row[0]?.gridColumn === 0 &&
        row.length === meta.colsCount &&
        row.every(({ positionNode: cell }) => !cell.del && !cell.parent!.del),
    );
}

/**
 * Fills cells with those of a copied table, within a command, and selects them. If several cells are selected, the copy
 * is repeated in them. If the copy is larger than the selection, it continues after it, and the table grows if
 * necessary. `fill` inserts blocks into an empty cell.
 */
export function pasteTableIntoCells(
  selected: TableRect,
  copied: Snapshot,
  fill: (cell: TableCellNode, blocks: readonly Snapshot[]) => void,
): void {
  const rows = cellsOf(copied);
  const width = copiedColumnCountOf(copied);
  const isOneCell = visibleCellsIn(selected).length === 1;
  const needed = (lines: IndexRange, count: number) => (isOneCell ? count : Math.max(count, lines[1] - lines[0] + 1));
  const rect = growTableForPaste(selected, needed(selected.rows, rows.length), needed(selected.columns, width));
  const cellAt: Cells = (row, column) => rows[(row - rect.rows[0]) % rows.length]![(column - rect.columns[0]) % width];
  for (const { positionNode, isVisible } of gridPositionsIn(rect))
    if (isVisible) deleteRange(contentRangeOf(positionNode));
  mergeLikeCopy(rect, cellAt);
  for (const { positionNode: cell, rowIndex, gridColumn, isVisible } of gridPositionsIn(rect)) {
    const source = cellAt(rowIndex, gridColumn);
    const formatting = normalizeData(toData(source?.styles?.ownStyles?.tcPr)) as Snapshot | undefined;
    if (!isVisible) continue;
    edit().updateTableCellStyles(cell, Object.fromEntries(cellLook.map((key) => [key, formatting?.[key]])), false);
    fill(cell, source?.children ?? [newParagraph()]);
  }
  selectRect(rect);
}

/**
 * Inserts new rows for copied ones: above the selected cell or rows, or at the end of a table with as many columns that
 * is directly before the caret. Returns `undefined` if the copy should fill the selected cells instead: if these aren't
 * whole rows, or if a whole table with a different number of columns was copied.
 */
export function insertRowsFor(copied: Snapshot, wholeRows: Fragment["wholeRows"]): NewRows | undefined {
  const width = copiedColumnCountOf(copied);
  const position = wholeRows && rowPositionAtCaret(wholeRows === "some" ? width : undefined);
  if (!position) return undefined;
  const isOtherTable = wholeRows === "all" && position.table.meta.colsCount !== width;
  const selected = editorSelection.kind === "cells" ? selectedRect()! : undefined;
  if (selected && (isOtherTable || (visibleCellsIn(selected).length > 1 && !hasWholeRows(selected)))) return undefined;
  const { table, index: top } = position;
  const neighbours = [["prev", top] as const, ["next", top - 1] as const];
  const [side, model] = neighbours.find(([, row]) => rowsOf(table)[row] && canFillCells(table, [row, row])) ?? [];
  if (!side) return undefined;
  const rows: Snapshot[] = copied.children;
  // Splits merged cells, which would otherwise cover the pasted ones. That can't be tracked.
  const line = { isRowAxis: true, index: top };
  const insert = () => {
    applySpanChanges(splitMergedCellsAlongLine(table, line));
    return insertTableRows(side, rowsOf(table)[model!]!, rows.length);
  };
  const added = changeTableStructure(table, !crossesMergedCell(table, line), insert) ?? [];
  for (const [index, row] of added.entries()) {
    const trHeight = normalizeData(rows[index]!.styles?.ownStyles?.trPr?.trHeight) as Snapshot | undefined;
    edit().updateTableRowStyles(row, { trHeight }, false);
  }
  if (!added.length) return undefined;
  const fitted = fitRows(copied, table, top);
  return { table, rows: [top, top + added.length - 1], columns: [0, table.meta.colsCount - 1], copied: fitted };
}

/** Restores the revisions of rows that were cut and are now pasted. Must be called after their cells were filled. */
export function restoreRowRevisions({ table, rows: [top] }: NewRows, copied: Snapshot): void {
  for (const [index, { ins, del }] of (copied.children as Snapshot[]).entries()) {
    const marks = structuredClone({ ins, del });
    renewIds(marks);
    for (const [kind, mark] of Object.entries(marks))
      if (mark) edit().setNodeAsProperty(rowsOf(table)[top + index]!, mark, [kind]);
  }
}

function growTableForPaste(
  { table, rows: [top], columns: [left] }: TableRect,
  rows: number,
  columns: number,
): TableRect {
  const { rowsCount, colsCount } = table.meta;
  const last = { table, rows: [0, 0], columns: [colsCount - 1, colsCount - 1] } as const;
  if (top + rows > rowsCount) insertTableRows("next", rowsOf(table).at(-1)!, top + rows - rowsCount);
  if (left + columns > colsCount) insertTableColumns("next", last, left + columns - colsCount);
  return { table, rows: [top, top + rows - 1], columns: [left, left + columns - 1] };
}

/** Merges the cells of a rectangle exactly like those of the copy. */
function mergeLikeCopy(rect: TableRect, cellAt: Cells): void {
  const wanted = gridPositionsIn(rect).flatMap(
    ({ positionNode: node, rowIndex: row, gridColumn: column }): SpanChange[] => {
      const { colSpan: isFirstColumn = 1, rowSpan: isFirstRow = 1 } = cellAt(row, column) ?? {};
      let [colSpan, rowSpan] = [1, 1];
      while (column + colSpan <= rect.columns[1] && cellAt(row, column + colSpan)?.colSpan === 0) colSpan++;
      while (row + rowSpan <= rect.rows[1] && cellAt(row + rowSpan, column)?.rowSpan === 0) rowSpan++;
      return isFirstColumn && isFirstRow && colSpan * rowSpan > 1
        ? [{ node, tableCellSpanSize: { colSpan, rowSpan } }]
        : [];
    },
  );
  const merged = visibleCellsIn(rect).filter(({ isMerged }) => isMerged);
  if (!merged.length && !wanted.length) return;
  const single = { colSpan: 1, rowSpan: 1 };
  const divided = merged
    .flatMap(gridPositionsOf)
    .map(({ positionNode }) => ({ node: positionNode, tableCellSpanSize: single }));
  changeTableStructure(rect.table, false, () => {
    applySpanChanges(divided);
    applySpanChanges(wanted);
  });
}
