import type { CellPath } from "@zorvy/ranges";
import type { Reference } from "../values/Reference.ts";
import type { Scalar, Value } from "../values/Value.ts";
import type { ExternalAnswers } from "./external.ts";

/** What a function can learn beside its arguments. */
export interface CallContext {
  /** The cell that is being calculated. */
  readonly cell: CellPath;
  /** The user's language, such as "ru". */
  readonly locale: string;
  /** Whether the workbook counts its days from 1904. */
  readonly date1904: boolean;
  /** The present moment as a day and its fraction, the same for all formulas of one calculation. */
  readonly now: number;
  random(): number;
  /** A function sets it that lacks what it needs: then the cell keeps the result that it has. */
  lacks: boolean;
  /** Where the formula makes its cell lead. */
  link: string | undefined;
  readonly workbook: WorkbookFacts;
}

/** A field of a pivot table with one of its items. */
export type PivotFilter = readonly [field: string, item: Scalar];

/** What CELL can say of a cell's format. */
export interface CellLook {
  readonly formatCode: string;
  /** How its text is aligned, unless that follows from the value. */
  readonly horizontal: string | undefined;
  readonly isLocked: boolean;
}

/** What functions about a workbook itself ask for. */
export interface WorkbookFacts {
  /** It's missing where nobody outside can be asked. */
  readonly external?: ExternalAnswers | undefined;
  readonly sheetNames: readonly string[];
  /** The formula of a cell with its "=", as the user would read it in English. */
  formulaAt(sheet: number, row: number, column: number): string | undefined;
  /** Without its folder; empty for a workbook that has no file yet. */
  readonly fileName: string;
  lookAt(sheet: number, row: number, column: number): CellLook;
  /** In whole characters of the default font. */
  columnWidthAt(sheet: number, column: number): number;
  isRowHidden(sheet: number, row: number): boolean;
  /** Whether a filter hides the row, which SUBTOTAL always passes over. */
  isRowFiltered(sheet: number, row: number): boolean;
  /** Whether SUBTOTAL or AGGREGATE stands in a cell's formula. Others of their kind pass over it. */
  isSubtotal(sheet: number, row: number, column: number): boolean;
  /** Tells of cells that a function reads beside those in its arguments. */
  follow(cells: Reference): void;
  /** The cell in which the pivot table around a cell shows a data field for some items of its fields. */
  findPivotCell(cell: CellPath, data: string, filters: readonly PivotFilter[]): CellPath | undefined;
  /** The cells that a text names: an address, a defined name, or part of a table. */
  resolve(text: string, isA1: boolean): Reference | undefined;
}

/**
 * Works a function out. An argument comes as the kind of its parameter says:
 *
 * - "number", "text", "boolean": converted. "value" and "outcome": as it is. Arrays are gone through before, item by
 *   item.
 * - "values": a `Grid` for a range or an array, and a plain value as itself, so that both can count differently.
 * - "array": always a `Grid`. "range": a `Reference`, or a `ReferenceUnion` of several.
 * - "expression": a function that works the argument out.
 *
 * One that was left out is `undefined`; one that is empty between its commas is the blank: 0, "" or false. An error
 * never gets here, but is the result at once, unless its kind is "outcome", or "values" that can be repeated. A number
 * that isn't finite becomes "#NUM!".
 */
export type FunctionBody = (...values: any[]) => Value;

/** Works out a function that needs to know more than its arguments: the context comes before them. */
export type ContextualBody = (context: CallContext, ...values: any[]) => Value;

/** A family of functions, by the names of their declarations. */
export interface FunctionFamily {
  readonly plain?: Readonly<Record<string, FunctionBody>>;
  readonly contextual?: Readonly<Record<string, ContextualBody>>;
}
