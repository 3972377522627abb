import type { NumberedPage } from "@zorvy/zizove";

/** The page that is being filled, as the fields in its header and footer see it. */
export interface ShownPage extends NumberedPage {
  /** How many pages the document has; nothing until it was laid out once. */
  readonly count: number | undefined;
  /** Set by a field that shows the count: the page holds only as long as that does. */
  showsCount: boolean;
}
