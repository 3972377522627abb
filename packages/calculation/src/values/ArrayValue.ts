import type { Scalar, ValueGrid } from "./Value.ts";

/** The cells in 16 columns of a sheet. */
const MAX_ITEMS = 1 << 24;

/** An array that a formula has calculated, or an array constant: `{1,2;3,4}`. */
export class ArrayValue implements ValueGrid {
  /** `items` are listed row by row. There is at least one. */
  constructor(
    readonly rows: number,
    readonly columns: number,
    readonly items: readonly Scalar[],
  ) {}

  /** Creates an array from its items. Throws if it is too large, which gives "#NUM!" as the result of the formula. */
  static from(rows: number, columns: number, itemAt: (row: number, column: number) => Scalar): ArrayValue {
    if (!(rows * columns <= MAX_ITEMS)) throw new RangeError("The array is too large");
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
