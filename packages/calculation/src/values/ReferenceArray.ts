import { FormulaError } from "./FormulaError.ts";
import type { Reference } from "./Reference.ts";
import type { Scalar, ValueGrid } from "./Value.ts";

/**
 * The references that OFFSET or INDIRECT return for each item of an array: `SUBTOTAL(9,OFFSET(A1,{0,1,2},0))`. A
 * function that takes ranges is called for each of them. Elsewhere, the first cell of each is used.
 */
export class ReferenceArray implements ValueGrid {
  constructor(
    readonly rows: number,
    readonly columns: number,
    readonly items: readonly (Reference | FormulaError)[],
  ) {}

  /** A single row or column is repeated in a larger array. */
  cellsAt(row: number, column: number): Reference | FormulaError {
    return this.items[(this.rows === 1 ? 0 : row) * this.columns + (this.columns === 1 ? 0 : column)]!;
  }

  at(row: number, column: number): Scalar {
    const cells = this.items[row * this.columns + column]!;
    return cells instanceof FormulaError ? cells : cells.at(0, 0);
  }

  walk(visit: (value: Scalar, row: number, column: number) => boolean | void): void {
    for (let row = 0; row < this.rows; row++) {
      for (let column = 0; column < this.columns; column++) if (visit(this.at(row, column), row, column)) return;
    }
  }
}
