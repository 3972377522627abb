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

/** The first and the last of some rows or columns. */
export type Lines = readonly [first: number, last: number];

/** A rectangle in the grid of a table. Rows that begin late or end early may have no cells in some of its columns. */
export interface TableRect {
  readonly table: TableNode;
  readonly rows: Lines;
  readonly columns: Lines;
}

/** The innermost cell that a node stands in, or the node itself if it is one. */
export function cellOf(node: ModelTreeNode): TableCellNode | undefined {
  return findAncestor(node, TableCellIdentity.is) as TableCellNode | undefined;
}

/** What the commands for tables act on: the selected cells, or the one that holds all of the selection. */
export function selectedRect(): TableRect | undefined {
  const { kind, first } = editorSelection;
  if (kind === "cells") return rectOfCells(selectedCells());
  const cell = cellOf(first.from.node);
  return cell && findAncestor(first.to.node, (above) => above === cell) && rectAround([cell]);
}

/** The smallest rectangle that holds some cells of one table. Those that are merged may reach out of it. */
export function rectOfCells(cells: readonly TableCellNode[]): TableRect {
  return rectOf(cells.map((cell) => cell.meta!));
}

/** The smallest rectangle that holds some cells of one table, and all that is merged with them. */
export function rectAround(cells: readonly TableCellNode[]): TableRect {
  return rectOf(cells.flatMap((cell) => placesOf(cell.meta!)));
}

function rectOf(places: readonly EffectiveCellMeta[]): TableRect {
  let [top, bottom, left, right] = [Infinity, 0, Infinity, 0];
  for (const { rowIndex, gridColumn } of places) {
    [top, bottom] = [Math.min(top, rowIndex), Math.max(bottom, rowIndex)];
    [left, right] = [Math.min(left, gridColumn), Math.max(right, gridColumn)];
  }
  return { table: places[0]!.positionNode.table!, rows: [top, bottom], columns: [left, right] };
}

/** The selection of a rectangle: one range for each row. */
export function rangesOfRect({ table, rows, columns }: TableRect): Range[] {
  return table.meta.matrix.slice(rows[0], rows[1] + 1).flatMap((row) => {
    const cells = row.filter(({ gridColumn }) => isWithin(columns, gridColumn)).map(({ positionNode }) => positionNode);
    return cells.length ? new Range({ node: cells[0]!, index: 0 }, { node: cells.at(-1)!, index: 0 }) : [];
  });
}

/** The places of a rectangle, row by row. */
export function placesIn({ table, rows, columns }: TableRect): EffectiveCellMeta[] {
  return table.meta.matrix
    .slice(Math.max(0, rows[0]), rows[1] + 1)
    .flatMap((row) => row.filter(({ gridColumn }) => isWithin(columns, gridColumn)));
}

/** The top left places of the cells that show in a rectangle, those that only reach into it among them. */
export function areasIn(rect: TableRect): EffectiveCellMeta[] {
  return [...new Set(placesIn(rect).map(({ origin }) => origin))];
}

/** All the places that a cell shows in. */
export function placesOf({ origin }: EffectiveCellMeta): EffectiveCellMeta[] {
  const { rows, columns } = origin;
  return Array.from({ length: rows * columns }, (_, at) => origin.beside(Math.floor(at / columns), at % columns)!);
}

export function isWithin([first, last]: Lines, index: number): boolean {
  return index >= first && index <= last;
}

export function countOf([first, last]: Lines): number {
  return last - first + 1;
}

/** How many rows or columns a reader counts in a rectangle: a merged cell is one, unless its neighbours are several. */
export function countVisible(rect: TableRect, lines: "rows" | "columns"): number {
  return new Set(areasIn(rect).map((origin) => (lines === "rows" ? origin.rowIndex : origin.gridColumn))).size;
}
