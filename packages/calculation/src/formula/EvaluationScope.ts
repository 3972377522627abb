import type { CellPath, Range } from "@zorvy/ranges";
import type { CallContext, WorkbookFacts } from "../functions/FunctionImplementation.ts";
import type { ArrayValue } from "../values/ArrayValue.ts";
import type { CellReader } from "../values/CellReader.ts";
import type { Reference } from "../values/Reference.ts";
import type { Scalar, Value } from "../values/Value.ts";
import type { Formula } from "./Formula.ts";
import type { TableNode } from "./FormulaNode.ts";

/** The parts of the workbook that formulas need. */
export interface FormulaWorkbook extends WorkbookFacts {
  readonly reader: CellReader;
  readonly locale: string;
  readonly date1904: boolean;
  readonly now: number;
  random(): number;
  /** Returns the index of a sheet by its lowercase name. */
  sheetNamed(name: string): number | undefined;
  /** Returns the meaning of a defined name on a sheet. `name` is in lowercase. */
  definedName(name: string, sheet: number): Formula | undefined;
  /**
   * Returns the cells of a table reference, or `undefined` if there are none. `row` is used for references to the
   * current row.
   */
  tableCells(node: TableNode, sheet: number, row: number): Reference | undefined;
  /** Returns stored values of another file, or `undefined`. */
  valuesOfFile(file: string, sheet: string | undefined, range: Range): Scalar | ArrayValue | undefined;
  /** Returns the cells that the array of a cell fills. */
  spillRange(sheet: number, row: number, column: number): Range | undefined;
}

/** A name that LET or LAMBDA has assigned a value to. */
export interface FormulaVariable {
  /** In lowercase. */
  readonly name: string;
  readonly value: Value | undefined;
  readonly next: FormulaVariable | undefined;
}

/**
 * The context in which a formula is evaluated. All formulas of a calculation use the same instance, one after another.
 */
export class EvaluationScope implements CallContext {
  sheet = 0;
  row = 0;
  column = 0;
  variables: FormulaVariable | undefined;
  /**
   * Whether relative references beyond the edge of the sheet continue at the opposite edge, as in defined names and
   * conditional formats.
   */
  wraps = false;
  /** Whether the formula has used something that isn't available: an unknown function, or another file. */
  lacks = false;
  /** Whether the formula has read a range of another file, for which the workbook may have only some cells. */
  readsFile = false;
  link: string | undefined;
  /** How many calls of user-defined functions the formula has made. */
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
