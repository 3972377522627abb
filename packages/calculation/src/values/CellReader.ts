import type { Range } from "@zorvy/ranges";
import type { Reference } from "./Reference.ts";
import type { Scalar } from "./Value.ts";

/** How formulas see the cells of a workbook, whichever thread they run on. */
export interface CellReader {
  /** The value of a cell, as the calculation so far has left it. */
  valueAt(sheet: number, row: number, column: number): Scalar;
  /** Visits the cells of a range that aren't empty, row by row, until the visitor returns true. */
  walk(sheet: number, range: Range, visit: (value: Scalar, row: number, column: number) => boolean | void): void;
  /** The last row and the last column of a sheet that hold anything; -1 for an empty sheet. */
  lastCell(sheet: number): readonly [row: number, column: number];
  /**
   * What a function has made of the values of a range. It is kept for others, under the function, until one of them
   * changes.
   */
  derived<Thing>(cells: Reference, make: (cells: Reference) => Thing): Thing;
}
