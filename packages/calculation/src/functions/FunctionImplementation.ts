import type { CellPath } from "@zorvy/ranges";
import type { Reference } from "../values/Reference.ts";
import type { Scalar, Value } from "../values/Value.ts";
import type { ExternalValues } from "./externalFunctions.ts";

/** The information that functions can use besides their arguments. */
export interface CallContext {
  /** The cell that is being calculated. */
  readonly cell: CellPath;
  /** The user's language, such as "ru". */
  readonly locale: string;
  /** Whether dates of the workbook are counted from 1904. */
  readonly date1904: boolean;
  /** The current date and time as a serial number. The same for all formulas of a calculation. */
  readonly now: number;
  random(): number;
  /** Set by a function if something that it needs isn't available. The cell then keeps its previous result. */
  lacks: boolean;
  /** The target of the link that the formula creates in its cell. */
  link: string | undefined;
  readonly workbook: WorkbookFacts;
}

/** A field of a pivot table with one of its items. */
export type PivotFilter = readonly [field: string, item: Scalar];

/** The properties of a cell format that CELL can return. */
export interface CellFormatInfo {
  readonly formatCode: string;
  /** The horizontal alignment. `undefined` if it depends on the value. */
  readonly horizontal: string | undefined;
  readonly isLocked: boolean;
}

/** Properties of the workbook that some functions return. */
export interface WorkbookFacts {
  /** `undefined` if no external service is available. */
  readonly external?: ExternalValues | undefined;
  readonly sheetNames: readonly string[];
  /** Returns the formula of a cell with its "=", in English notation. */
  formulaAt(sheet: number, row: number, column: number): string | undefined;
  /** Without its folder. An empty string for a workbook without a file. */
  readonly fileName: string;
  cellFormatAt(sheet: number, row: number, column: number): CellFormatInfo;
  /** In whole characters of the default font. */
  columnWidthAt(sheet: number, column: number): number;
  isRowHidden(sheet: number, row: number): boolean;
  /** Whether a filter hides the row. SUBTOTAL always ignores such rows. */
  isRowFiltered(sheet: number, row: number): boolean;
  /** Whether a cell's formula contains SUBTOTAL or AGGREGATE. Other such functions ignore the cell. */
  isSubtotal(sheet: number, row: number, column: number): boolean;
  /** Adds cells that a function reads in addition to its arguments, so that their changes recalculate it. */
  follow(cells: Reference): void;
  /** Returns the cell that contains the total of a data field for some items, in the pivot table around `cell`. */
  findPivotCell(cell: CellPath, data: string, filters: readonly PivotFilter[]): CellPath | undefined;
  /** Returns the cells that a string refers to: an address, a defined name, or part of a table. */
  resolve(text: string, isA1: boolean): Reference | undefined;
}

/**
 * Calculates a function. The kind of a parameter determines its argument:
 *
 * - "number", "text", "boolean": converted. "value" and "outcome": unchanged. The function is called for each item of
 *   an array.
 * - "values": a `Grid` for a range or an array, otherwise the plain value, as functions treat them differently.
 * - "array": always a `Grid`. "range": a `Reference`, or a `ReferenceUnion` of several.
 * - "expression": a function that evaluates the argument.
 *
 * An omitted argument is `undefined`. An empty one is 0, "" or `false`. An argument that is an error becomes the result
 * without a call, unless its kind is "outcome" or a repeatable "values". A result that isn't a finite number becomes
 * "#NUM!".
 */
export type FunctionImplementation = (...values: any[]) => Value;

/** Calculates a function that needs more than its arguments. The context is the first parameter. */
export type ContextualImplementation = (context: CallContext, ...values: any[]) => Value;

/** A group of functions, by the names of their declarations. */
export interface FunctionGroup {
  readonly plain?: Readonly<Record<string, FunctionImplementation>>;
  readonly contextual?: Readonly<Record<string, ContextualImplementation>>;
}
