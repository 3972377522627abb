import type { Box } from "@zorvy/graphics";
import type { RangePath, Span } from "@zorvy/ranges";

/** Rows and columns that are repeated on each of the following pages. */
export interface PrintTitles {
  readonly rows?: Span;
  readonly columns?: Span;
}

/** The part of a sheet that is printed on a page. */
export interface SheetPage {
  readonly path: RangePath;
  /** The printed part, in pixels of the sheet at zoom 1. */
  readonly box: Box;
  /** Rows above and columns to the left that are repeated on this page. */
  readonly titles: PrintTitles;
  readonly scaleFactor: number;
}

/** A page of a printout. It is plain data that can be sent to another window. */
export interface PrintPage extends SheetPage {
  /** The page number in headers. */
  readonly number: number;
  readonly count: number;
  readonly isFirstOfSheet: boolean;
}
