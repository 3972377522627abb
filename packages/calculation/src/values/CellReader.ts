import type { Range } from "@zorvy/ranges";
import type { Reference } from "./Reference.ts";
import type { Scalar } from "./Value.ts";

/** Reads the cells of a workbook for formulas, independently of the thread. */
export interface CellReader {
  /** Returns the value of a cell in the current state of the calculation. */
  valueAt(sheet: number, row: number, column: number): Scalar;
  /** Visits the cells of a range that aren't empty, row by row, until `visit` returns `true`. */
  walk(sheet: number, range: Range, visit: (value: Scalar, row: number, column: number) => boolean | void): void;
  /** Returns the last used row and column of a sheet, or -1 for an empty sheet. */
  lastCell(sheet: number): readonly [row: number, column: number];
  /** Returns the cached result of `make` for a range. The cache is cleared when one of the cells changes. */
  derived<Thing>(cells: Reference, make: (cells: Reference) => Thing): Thing;
}
