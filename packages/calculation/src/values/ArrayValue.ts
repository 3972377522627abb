import type { Grid, Scalar } from "./Value.ts";

/** As many as a sheet's column has, for each of 16 columns. */
const MOST_ITEMS = 1 << 24;

/** An array that a formula has made, or that is written out in it: `{1,2;3,4}`. */
export class ArrayValue implements Grid {
  /** The items stand row by row, and there is at least one. */
  constructor(
    readonly rows: number,
    readonly columns: number,
    readonly items: readonly Scalar[],
  ) {}

  /** Fills an array item by item. One that is too large for the memory throws, which is "#NUM!" for its formula. */
  static from(rows: number, columns: number, itemAt: (row: number, column: number) => Scalar): ArrayValue {
    if (!(rows * columns <= MOST_ITEMS)) throw new RangeError("The array is too large");
    const items = new Array<Scalar>(rows * columns);
    for (let at = 0, row = 0; row < rows; row++) {
      for (let column = 0; column < columns; column++) items[at++] = itemAt(row, column);
    }
    return new ArrayValue(rows, columns, items);
  }

  at(row: number, column: number): Scalar {
    return row < this.rows && column < this.columns ? this.items[row * this.columns + column]! : null;
  }

  walk(visit: (value: Scalar, row: number, column: number) => boolean | void): void {
    for (let at = 0, row = 0; row < this.rows; row++) {
      for (let column = 0; column < this.columns; column++) if (visit(this.items[at++]!, row, column)) return;
    }
  }
}
