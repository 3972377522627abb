import type { CellPath, RangePath } from "@zorvy/ranges";
import type { SpreadsheetModel } from "@zorvy/workbook";

/** What a formula finds: cells, or values of its own. An error is null there, and so is an empty cell. */
export type FormulaAnswer =
  { readonly cells: RangePath } | { readonly values: readonly (string | number | boolean | null)[] };

/**
 * Tells how high the rows of a sheet have to be for their contents, in points. It holds for one state of the workbook.
 */
export interface RowMeasure {
  /** How high a row is that needs no more than any other. */
  readonly usualHeight: number;
  /** Whether a cell may need more than that. Most cells don't, and then nothing has to be measured. */
  mayGrow(row: number, col: number): boolean;
  neededHeight(row: number): number;
}

/** What operations need to know beside the workbook. A page has its own, and so has a test. */
export interface SheetContext {
  /** The user, as comments name them. */
  readonly author: { readonly name: string; readonly userId: string };
  /** The user may delete comments that other users have written. */
  readonly isOwner: boolean;
  /** What new sheets and new columns of tables are called before their numbers, in the user's language. */
  readonly newNames: { readonly sheet: string; readonly column: string };
  /** The user's language, such as "ru". */
  readonly locale: string;
  /** What has been written into blank cells since the user came to where he is. It's missing where nobody knows. */
  readonly newEntries?: readonly RangePath[];
  now(): Date;
  /** A GUID in braces that nothing has yet. */
  newId(): string;
  /** The text that a cell shows, in its number format. */
  displayedText(model: SpreadsheetModel, cell: CellPath): string;
  /**
   * What a formula without its "=" gives as it reads from a cell. It's missing where nothing calculates, and returns
   * nothing for a formula that can't be worked out.
   */
  evaluate?(model: SpreadsheetModel, formula: string, cell: CellPath): FormulaAnswer | undefined;
  /** It's missing where texts can't be measured. */
  measureRows?(model: SpreadsheetModel, sheet: number): RowMeasure;
}
