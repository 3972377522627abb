import type { Range } from "@zorvy/ranges";
import type { CellNode, FormulaNode, RowNode } from "./PartNode.ts";

/** What a cell holds. A formula's result is of the same kinds. */
export enum CellKind {
  /** There is no such cell. */
  None,
  /** The cell has no value, but may have a style or a formula. */
  Blank,
  Number,
  /** Its number is 0 or 1. */
  Boolean,
  /** Its number is an index into the shared strings. */
  SharedString,
  /** The text that a formula gave. */
  Text,
  InlineString,
  /** Its text is the error's, such as "#N/A". */
  Error,
  /** Its text is a date in the ISO form. */
  Date,
}

export interface WalkOptions {
  /** Down each column in turn, which is the quicker way, and not along each row. */
  readonly byColumns?: boolean;
  readonly backwards?: boolean;
}

/** What a row has beside its number and its cells. */
export type RowProperties = Omit<RowNode, "r" | "c">;

/** Formulas below each other, from a cell on. Cells between them may have none. */
export interface FormulaRun {
  row: number;
  col: number;
  formulas: readonly (FormulaNode | undefined)[];
}

/** The cells and rows of a sheet, for those who read them. Rows and columns count from 0, and ranges may have -1. */
export interface Cells {
  kindAt(row: number, col: number): CellKind;
  numberAt(row: number, col: number): number;
  /** Of the kinds that have a text of their own; of an inline string, without its formatting. */
  textAt(row: number, col: number): string | undefined;
  /** The cell's own format, if it names one. */
  styleAt(row: number, col: number): number | undefined;
  formulaAt(row: number, col: number): FormulaNode | undefined;
  /** Whether a cell is there and has nothing, or nothing but its format. */
  isBareAt(row: number, col: number): boolean;
  /** All that a cell has, as a record that is made for the caller. */
  cell(row: number, col: number): CellNode | undefined;
  rowProperties(row: number): RowProperties | undefined;

  /** Visits the cells that exist in a range, until the visitor returns true. No walk sees what its visitor changes. */
  walk(range: Range, visit: (row: number, col: number) => boolean | void, options?: WalkOptions): void;
  /**
   * The numbers in some ranges, down each column in turn, in a list for the caller. Much quicker than visiting the
   * cells.
   */
  numbersIn(ranges: readonly Range[]): Float64Array;
  /** Visits the rows from `first` to `last` that have properties. */
  walkRows(first: number, last: number, visit: (row: number, properties: RowProperties) => void): void;
  /** Visits every formula, without looking at the other cells. */
  walkFormulas(visit: (row: number, col: number, formula: FormulaNode) => void): void;
  /** All formulas, for those who pause between them: they stay as they are, whatever changes meanwhile. */
  formulaRuns(): FormulaRun[];
  /** Visits the formulas of arrays and data tables, and spares nearly all the time for the others. */
  walkArrayFormulas(visit: (row: number, col: number, formula: FormulaNode) => void): void;
  /** The smallest range with all cells in it; nothing for an empty sheet. */
  readonly usedArea: Range | undefined;
  /** The last shared string that a cell names, and the last format that a cell or row names. Each is -1 for none. */
  readonly highestString: number;
  readonly highestStyle: number;

  /** The cells of a range at their places, and the properties of its rows if it is whole rows. Cheap, however large. */
  slice(range: Range): Cells;
  /** Whether both have the same cells and rows. Quick for what they share. */
  equals(other: Cells): boolean;
  toJSON(): { row: RowNode[] };
}

/** What changes cells. Only a `WorkbookDraft` hands it out for the cells of a model. */
export interface WritableCells extends Cells {
  /** Puts a cell in the place of what was there, whatever its `r` says; without one, removes it. */
  setCell(row: number, col: number, cell: CellNode | undefined): void;
  /** Puts the cell here that another store has in this column, without making a record of it. */
  copyCell(row: number, col: number, from: Cells, fromRow?: number): void;
  /** Changes only the format, and makes the cell if there is none. */
  setStyle(row: number, col: number, style: number | undefined): void;
  /** Changes only the formula of a cell. */
  setFormula(row: number, col: number, formula: FormulaNode | undefined): void;
  setRowProperties(row: number, properties: RowProperties | undefined): void;
  /** Removes the cells of a range. Its rows keep their properties. */
  clear(range: Range): void;
  /** Writes all cells and row properties of another store over those at their places. */
  merge(cells: Cells): void;
  /**
   * Makes room in a range, by moving its cells and those behind down or right. Whole rows take their properties along.
   */
  insert(range: Range, direction: "down" | "right"): void;
  /** The reverse of `insert`: what was in the range is gone. */
  remove(range: Range, direction: "up" | "left"): void;
}
