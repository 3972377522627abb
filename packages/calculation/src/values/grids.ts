import { ArrayValue } from "./ArrayValue.ts";
import { Reference } from "./Reference.ts";
import { ReferenceUnion } from "./ReferenceUnion.ts";
import type { Grid, Scalar, Value } from "./Value.ts";

export function isGrid(value: Value | undefined): value is Grid {
  return value instanceof Reference || value instanceof ArrayValue || value instanceof ReferenceUnion;
}

/** A lone value as an array of one. */
export function toGrid(value: Scalar | Grid): Grid {
  return isGrid(value) ? value : new ArrayValue(1, 1, [value]);
}

/** Some rows and columns of a grid, which must have them. Cells stay cells. */
export function partOf(grid: Grid, row: number, column: number, rows: number, columns: number): Grid {
  if (grid instanceof Reference) {
    const top = grid.range[0] + row;
    const left = grid.range[1] + column;
    return new Reference(grid.reader, grid.sheet, [top, left, top + rows - 1, left + columns - 1]);
  }
  return ArrayValue.from(rows, columns, (r, c) => grid.at(row + r, column + c));
}
