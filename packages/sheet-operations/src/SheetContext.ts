import type { CellPath } from "@zorvy/ranges";
import type { SpreadsheetModel } from "@zorvy/workbook";

/** What operations need to know beside the workbook. A page has its own, and so has a test. */
export interface SheetContext {
  /** The user, as comments name them. */
  readonly author: { readonly name: string; readonly userId: string };
  /** The user may delete what others have written. */
  readonly isOwner: boolean;
  /** What new sheets and new columns of tables are called before their numbers, in the user's language. */
  readonly newNames: { readonly sheet: string; readonly column: string };
  /** The user's language, such as "ru". */
  readonly locale: string;
  now(): Date;
  /** A GUID in braces that nothing has yet. */
  newId(): string;
  /** The text that a cell shows, in its number format. */
  displayedText(model: SpreadsheetModel, cell: CellPath): string;
  /** The height in points that the contents of a row need. It's missing where texts can't be measured. */
  neededRowHeight?(model: SpreadsheetModel, sheet: number, row: number): number;
}
