import {
  type EffectiveCellMeta,
  findAncestor,
  type ModelTreeNode,
  Range,
  TableCellIdentity,
  type TableCellNode,
  type TableNode,
} from "@zorvy/zizove";
import { editorSelection } from "./EditorSelection.ts";
import { selectedCells } from "./selectedNodes.ts";

/** The first and the last of consecutive rows or columns. */
export type IndexRange = readonly [first: number, last: number];

/**
 * A rectangle in the grid of a table. Some of its positions may have no cell, because rows can begin late or end early.
 */
export interface TableRect {
  readonly table: TableNode;
  readonly rows: IndexRange;
  readonly columns: IndexRange;
}

/** Returns the innermost cell that contains `node`, which may be `node` itself. */
export function cellOf(node: ModelTreeNode): TableCellNode | undefined {
  return findAncestor(node, TableCellIdentity.is) as TableCellNode | undefined;
}

/** Returns the cells that table commands apply to: the selected cells, or the cell that contains the selection. */
export function selectedRect(): TableRect | undefined {
  const { kind, first } = editorSelection;
  if (kind === "cells") return rectAroundCells(selectedCells());
  const cell = cellOf(first.from.node);
  return cell && findAncestor(first.to.node, (above) => above === cell) && rectIncludingMerges([cell]);
}

/** Returns the smallest rectangle that contains `cells` of one table. Merged cells may extend beyond it. */
export function rectAroundCells(cells: readonly TableCellNode[]): TableRect {
  return rectOf(cells.map((cell) => cell.meta!));
}

/** Returns the smallest rectangle that contains `cells` of one table, including the whole area of merged cells. */
export function rectIncludingMerges(cells: readonly TableCellNode[]): TableRect {
  return rectOf(cells.flatMap((cell) => gridPositionsOf(cell.meta!)));
}

function rectOf(places: readonly EffectiveCellMeta[]): TableRect {
  let [top, bottom, left, right] = [Infinity, 0, Infinity, 0];
  for (const { rowIndex, gridColumn } of places) {
    [top, bottom] = [Math.min(top, rowIndex), Math.max(bottom, rowIndex)];
    [left, right] = [Math.min(left, gridColumn), Math.max(right, gridColumn)];
  }
  return { table: places[0]!.positionNode.table!, rows: [top, bottom], columns: [left, right] };
}

/** Returns the selection of a rectangle: one range for each row. */
export function rangesOfRect({ table, rows, columns }: TableRect): Range[] {
  return table.meta.matrix.slice(rows[0], rows[1] + 1).flatMap((row) => {
    const cells = row
      .filter(({ gridColumn }) => isIndexInRange(columns, gridColumn))
      .map(({ positionNode }) => positionNode);
    return cells.length ? new Range({ node: cells[0]!, index: 0 }, { node: cells.at(-1)!, index: 0 }) : [];
  });
}

/** Returns the grid positions in a rectangle, row by row. */
export function gridPositionsIn({ table, rows, columns }: TableRect): EffectiveCellMeta[] {
  return table.meta.matrix
    .slice(Math.max(0, rows[0]), rows[1] + 1)
    .flatMap((row) => row.filter(({ gridColumn }) => isIndexInRange(columns, gridColumn)));
}

/** Returns the top left grid position of each visible cell that overlaps a rectangle. */
export function visibleCellsIn(rect: TableRect): EffectiveCellMeta[] {
  return [...new Set(gridPositionsIn(rect).map(({ origin }) => origin))];
}

/** Returns all grid positions that a cell covers. */
export function gridPositionsOf({ origin }: EffectiveCellMeta): EffectiveCellMeta[] {
  const { rows, columns } = origin;
  return Array.from({ length: rows * columns }, (_, at) => origin.neighbourAt(Math.floor(at / columns), at % columns)!);
}

export function isIndexInRange([first, last]: IndexRange, index: number): boolean {
  return index >= first && index <= last;
}

export function indexCountOf([first, last]: IndexRange): number {
  return last - first + 1;
}

/** Returns the number of visible rows or columns. Rows that are merged in all columns count as one. */
export function countVisibleLines(rect: TableRect, lines: "rows" | "columns"): number {
  return new Set(visibleCellsIn(rect).map((origin) => (lines === "rows" ? origin.rowIndex : origin.gridColumn))).size;
}
