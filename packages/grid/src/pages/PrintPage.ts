import type { Box } from "@zorvy/graphics";
import type { RangePath, Span } from "@zorvy/ranges";

/** The rows and columns of a sheet that its author wants repeated on each page behind them. */
export interface PrintTitles {
  readonly rows?: Span;
  readonly columns?: Span;
}

/** A part of a sheet that is printed on a page of its own. */
export interface SheetPage {
  readonly path: RangePath;
  /** What is seen of the sheet, in its pixels at zoom 1. */
  readonly box: Box;
  /** What is repeated above and to the left of it. */
  readonly titles: PrintTitles;
  readonly scaleFactor: number;
}

/** A page among all that are printed. It is plain data, which another window can take over. */
export interface PrintPage extends SheetPage {
  /** As headers show it. */
  readonly number: number;
  readonly count: number;
  readonly isFirstOfSheet: boolean;
}
