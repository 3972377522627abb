import type { FormulaError } from "./FormulaError.ts";
import type { FunctionValue } from "./FunctionValue.ts";
import type { Reference } from "./Reference.ts";

/** The value of a cell. `null` for an empty one. */
export type Scalar = number | string | boolean | FormulaError | null;

/** The value of a cell, excluding errors. */
export type PlainValue = Exclude<Scalar, FormulaError>;

/** Rows and columns of values: a calculated array, or the cells of a range. */
export interface ValueGrid {
  readonly rows: number;
  readonly columns: number;
  /** Positions are counted from 0. Returns `null` outside the grid. */
  at(row: number, column: number): Scalar;
  /**
   * Visits the values row by row until `visit` returns `true`. Skips the empty cells of a range, so the cost of a whole
   * column depends on its used cells.
   */
  walk(visit: (value: Scalar, row: number, column: number) => boolean | void): void;
}

/** The result of an expression. */
export type Value = Scalar | ValueGrid | Reference | FunctionValue;
