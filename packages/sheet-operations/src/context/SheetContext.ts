import type { CellPath, RangePath } from "@zorvy/ranges";
import type { SpreadsheetModel } from "@zorvy/workbook";

/** The result of a formula: cells, or an array of values. `null` stands for an error or an empty cell. */
export type FormulaResult =
  { readonly cells: RangePath } | { readonly values: readonly (string | number | boolean | null)[] };

/**
 * Measures the heights that rows of a sheet need for their contents, in points. Valid for a single state of the
 * workbook.
 */
export interface RowMeasure {
  /** The height of a row with ordinary contents. */
  readonly usualHeight: number;
  /** Whether a cell may need more than `usualHeight`. Most cells don't, which saves measuring their row. */
  mayGrow(row: number, col: number): boolean;
  neededHeight(row: number): number;
}

/** What operations need in addition to the workbook. The application and tests provide their own. */
export interface SheetContext {
  /** The user, as the author of comments. */
  readonly author: { readonly name: string; readonly userId: string };
  /** Whether the user can delete comments of other users. */
  readonly isOwner: boolean;
  /** The names of new sheets and new table columns, before their numbers, in the user's language. */
  readonly newNames: { readonly sheet: string; readonly column: string };
  /** The user's language, such as "ru". */
  readonly locale: string;
  /**
   * The empty cells that were filled since the active cell last changed other than by Enter or Tab. `undefined` if that
   * isn't tracked.
   */
  readonly newEntries?: readonly RangePath[];
  now(): Date;
  /** Returns a new GUID in braces. */
  newId(): string;
  /** Returns the text that a cell shows, in its number format. */
  displayedText(model: SpreadsheetModel, cell: CellPath): string;
  /**
   * Evaluates a formula without its "=", relative to a cell. Returns `undefined` for a formula that can't be
   * calculated. The method is missing if there is no calculation.
   */
  evaluate?(model: SpreadsheetModel, formula: string, cell: CellPath): FormulaResult | undefined;
  /** Missing if text can't be measured. */
  measureRows?(model: SpreadsheetModel, sheet: number): RowMeasure;
}
