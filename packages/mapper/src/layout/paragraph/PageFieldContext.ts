import type { NumberedPage } from "@zorvy/zizove";

/** The page that is being laid out, for the fields in its header and footer. */
export interface PageFieldContext extends NumberedPage {
  /** The number of pages in the document, or `undefined` before the first complete layout. */
  readonly count: number | undefined;
  /** Set by a field that displays the number of pages. The page is then only valid until that number changes. */
  showsCount: boolean;
}
