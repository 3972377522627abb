import type { CellPath, Range } from "@zorvy/ranges";
import type { CallContext, WorkbookFacts } from "../functions/FunctionBody.ts";
import type { ArrayValue } from "../values/ArrayValue.ts";
import type { CellReader } from "../values/CellReader.ts";
import type { Reference } from "../values/Reference.ts";
import type { Scalar, Value } from "../values/Value.ts";
import type { Formula } from "./Formula.ts";
import type { TableNode } from "./FormulaNode.ts";

/** What formulas need of the workbook around them. */
export interface FormulaWorkbook extends WorkbookFacts {
  readonly reader: CellReader;
  readonly locale: string;
  readonly date1904: boolean;
  readonly now: number;
  random(): number;
  /** The index of a sheet by its name in lower case. */
  sheetNamed(name: string): number | undefined;
  /** What a defined name stands for on a sheet. The name comes in lower case. */
  definedName(name: string, sheet: number): Formula | undefined;
  /** The cells of a table reference; for the present row, those of the given cell. Nothing if there are none. */
  tableCells(node: TableNode, sheet: number, row: number): Reference | undefined;
  /** What the workbook has kept of cells in another file. */
  valuesOfFile(file: string, sheet: string | undefined, range: Range): Scalar | ArrayValue | undefined;
  /** The cells that the array of a cell fills. */
  spillRange(sheet: number, row: number, column: number): Range | undefined;
}

/** A name that LET or LAMBDA gives a value. */
export interface Variable {
  /** In lower case. */
  readonly name: string;
  readonly value: Value | undefined;
  readonly next: Variable | undefined;
}

/** Where a formula is being worked out. One scope serves all formulas of a calculation, one after another. */
export class Scope implements CallContext {
  sheet = 0;
  row = 0;
  column = 0;
  variables: Variable | undefined;
  /** Whether a relative reference that leaves the sheet comes in at its other end, as those of names and rules do. */
  wraps = false;
  /** Whether the formula has needed something that we don't have: an unknown function, or another file. */
  lacks = false;
  /** Whether it has read a range of another file, of which the workbook may know only some cells. */
  readsFile = false;
  link: string | undefined;
  /** How often functions that the formula defines have been called for it. */
  calls = 0;

  constructor(readonly workbook: FormulaWorkbook) {}

  moveTo(sheet: number, row: number, column: number): void {
    this.sheet = sheet;
    this.row = row;
    this.column = column;
    this.variables = undefined;
    this.wraps = false;
    this.lacks = false;
    this.readsFile = false;
    this.link = undefined;
    this.calls = 0;
  }

  get cell(): CellPath {
    return [this.sheet, this.row, this.column];
  }

  get locale(): string {
    return this.workbook.locale;
  }

  get date1904(): boolean {
    return this.workbook.date1904;
  }

  get now(): number {
    return this.workbook.now;
  }

  random(): number {
    return this.workbook.random();
  }
}
