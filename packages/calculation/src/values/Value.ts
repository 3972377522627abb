import type { FormulaError } from "./FormulaError.ts";
import type { FunctionValue } from "./FunctionValue.ts";
import type { Reference } from "./Reference.ts";

/** What one cell can hold. An empty one holds null. */
export type Scalar = number | string | boolean | FormulaError | null;

/** The value of one cell that has no error. */
export type PlainValue = Exclude<Scalar, FormulaError>;

/** Rows and columns of values: an array that a formula has made, or the cells of a range. */
export interface Grid {
  readonly rows: number;
  readonly columns: number;
  /** Counted from 0. Outside there is nothing: null. */
  at(row: number, column: number): Scalar;
  /**
   * Visits the values in their order, row by row, until the visitor returns true. It passes over the empty cells of a
   * range, so a whole column costs what it holds.
   */
  walk(visit: (value: Scalar, row: number, column: number) => boolean | void): void;
}

/** What an expression can give. */
export type Value = Scalar | Grid | Reference | FunctionValue;
