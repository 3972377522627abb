import type { Range } from "@zorvy/ranges";
import type { CellNode, FormulaNode, RowNode } from "./PartNode.ts";

/** The type of a cell's value, or of its formula's result. */
export enum CellKind {
  /** There is no cell. */
  None,
  /** The cell has no value, but may have a format or a formula. */
  Blank,
  Number,
  /** Stored as the number 0 or 1. */
  Boolean,
  /** Stored as the index of a shared string. */
  SharedString,
  /** Text that is the result of a formula. */
  Text,
  InlineString,
  /** Stored as the text of the error, such as "#N/A". */
  Error,
  /** Stored as text in ISO format. */
  Date,
}

export interface WalkOptions {
  /** Whether to visit the cells column by column, which is faster, instead of row by row. */
  readonly byColumns?: boolean;
  readonly backwards?: boolean;
}

/** The fields of a row except its number and cells. */
export type RowProperties = Omit<RowNode, "r" | "c">;

/** Consecutive formulas of a column, starting at a cell. Cells without a formula are `undefined`. */
export interface ConsecutiveFormulas {
  row: number;
  col: number;
  formulas: readonly (FormulaNode | undefined)[];
}

/** Read access to the cells and rows of a sheet. Rows and columns are counted from 0, and ranges may contain -1. */
export interface Cells {
  kindAt(row: number, col: number): CellKind;
  numberAt(row: number, col: number): number;
  /** Returns the text of a cell whose kind has its own text. For an inline string, formatting is omitted. */
  textAt(row: number, col: number): string | undefined;
  /** Returns the cell's own format, if it has one. */
  styleAt(row: number, col: number): number | undefined;
  formulaAt(row: number, col: number): FormulaNode | undefined;
  /** Whether a cell exists, but has no more than a format. */
  isFormatOnlyAt(row: number, col: number): boolean;
  /** Returns all data of a cell as a new object. */
  cell(row: number, col: number): CellNode | undefined;
  rowProperties(row: number): RowProperties | undefined;

  /**
   * Visits the existing cells of a range until `visit` returns `true`. Changes made by the visitor don't affect the
   * walk.
   */
  walk(range: Range, visit: (row: number, col: number) => boolean | void, options?: WalkOptions): void;
  /** Returns the numbers in some ranges, column by column, in a new array. Much faster than visiting the cells. */
  numbersIn(ranges: readonly Range[]): Float64Array;
  /** Visits the rows from `first` to `last` that have properties. */
  walkRows(first: number, last: number, visit: (row: number, properties: RowProperties) => void): void;
  /** Visits every formula, without reading the other cells. */
  walkFormulas(visit: (row: number, col: number, formula: FormulaNode) => void): void;
  /** Returns all formulas, for callers that pause between them: later changes don't affect the result. */
  consecutiveFormulas(): ConsecutiveFormulas[];
  /** Visits only the formulas of arrays and data tables. Blocks without any are skipped. */
  walkArrayFormulas(visit: (row: number, col: number, formula: FormulaNode) => void): void;
  /** The smallest range that contains all cells, or `undefined` for an empty sheet. */
  readonly usedArea: Range | undefined;
  /** The highest index of a shared string that a cell uses, and of a format that a cell or row uses, or -1. */
  readonly highestString: number;
  readonly highestStyle: number;

  /**
   * Returns the cells of a range at their original positions, with the properties of its rows if these are complete.
   * Fast for any size.
   */
  slice(range: Range): Cells;
  /** Whether both have the same cells and rows. Shared data is skipped. */
  equals(other: Cells): boolean;
  toJSON(): { row: RowNode[] };
}

/** Write access to cells. Only a `WorkbookDraft` provides it for the cells of a model. */
export interface WritableCells extends Cells {
  /** Replaces a cell. Its `r` is ignored. `undefined` removes the cell. */
  setCell(row: number, col: number, cell: CellNode | undefined): void;
  /** Copies a cell from the same column of another store, without creating an object for it. */
  copyCell(row: number, col: number, from: Cells, fromRow?: number): void;
  /** Changes only the format. Creates the cell if there is none. */
  setStyle(row: number, col: number, style: number | undefined): void;
  /** Changes only the formula of a cell. */
  setFormula(row: number, col: number, formula: FormulaNode | undefined): void;
  setRowProperties(row: number, properties: RowProperties | undefined): void;
  /** Removes the cells of a range, but not the properties of its rows. */
  clear(range: Range): void;
  /** Copies all cells and row properties of another store to the same positions. */
  merge(cells: Cells): void;
  /**
   * Inserts empty cells by moving those of the range, and those after them, down or right. Properties move with whole
   * rows.
   */
  insert(range: Range, direction: "down" | "right"): void;
  /** The reverse of `insert`: deletes the cells of the range. */
  remove(range: Range, direction: "up" | "left"): void;
}
