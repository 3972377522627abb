import type { Box } from "@zorvy/graphics";
import type { RangePath } from "@zorvy/ranges";

/** A part of a sheet that is printed on a page of its own. It is plain data, which another window can take over. */
export interface PrintPage {
  readonly path: RangePath;
  /** What is seen of the sheet, in its pixels at zoom 1. */
  readonly box: Box;
  /** How large that is printed. Never above 1. */
  readonly scaleFactor: number;
}
