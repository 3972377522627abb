import { MAX_COLUMNS, MAX_ROWS } from "@zorvy/ranges";
import { ArrayValue } from "./ArrayValue.ts";
import { Reference } from "./Reference.ts";
import { ReferenceArray } from "./ReferenceArray.ts";
import { ReferenceUnion } from "./ReferenceUnion.ts";
import type { Scalar, Value, ValueGrid } from "./Value.ts";

export function isGrid(value: Value | undefined): value is ValueGrid {
  return (
    value instanceof Reference ||
    value instanceof ArrayValue ||
    value instanceof ReferenceUnion ||
    value instanceof ReferenceArray
  );
}

/** Wraps a single value as an array with one item. */
export function toGrid(value: Scalar | ValueGrid): ValueGrid {
  return isGrid(value) ? value : new ArrayValue(1, 1, [value]);
}

/** Returns the size of a grid. Whole rows and columns of a sheet end with its last used cell. */
export function usedSize(grid: ValueGrid): readonly [rows: number, columns: number] {
  const { rows, columns } = grid;
  if (!(grid instanceof Reference) || (rows < MAX_ROWS && columns < MAX_COLUMNS)) return [rows, columns];
  const [lastRow, lastColumn] = grid.reader.lastCell(grid.sheet);
  return [
    Math.max(1, Math.min(rows, lastRow + 1 - grid.range[0])),
    Math.max(1, Math.min(columns, lastColumn + 1 - grid.range[1])),
  ];
}

/** Returns a grid without the part after the last used cell of its sheet. */
export function trimUnusedCells(grid: ValueGrid): ValueGrid {
  const [rows, columns] = usedSize(grid);
  return rows === grid.rows && columns === grid.columns ? grid : sliceGrid(grid, 0, 0, rows, columns);
}

/** Whether grids have the same number of rows. Arrays calculated from whole columns only have their used rows. */
export function haveSameRows(first: ValueGrid, second: ValueGrid): boolean {
  return first.rows === second.rows || usedSize(first)[0] === usedSize(second)[0];
}

export function haveSameColumns(first: ValueGrid, second: ValueGrid): boolean {
  return first.columns === second.columns || usedSize(first)[1] === usedSize(second)[1];
}

/** Returns a part of a grid, which must contain it. Part of a reference is a reference. */
export function sliceGrid(grid: ValueGrid, row: number, column: number, rows: number, columns: number): ValueGrid {
  if (grid instanceof Reference) {
    const top = grid.range[0] + row;
    const left = grid.range[1] + column;
    return new Reference(grid.reader, grid.sheet, [top, left, top + rows - 1, left + columns - 1]);
  }
  return ArrayValue.from(rows, columns, (r, c) => grid.at(row + r, column + c));
}
