import type { RangePath } from "@zorvy/ranges";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { followHeaders } from "./followHeaders.ts";
import { followTotals } from "./followTotals.ts";

/**
 * Updates the header and total texts that tables store in addition to their cells. To be called after cells were
 * written. Other programs report a file as damaged if these texts differ from the cells.
 */
export function followTableCells(context: InstructionContext, path: RangePath): void {
  followHeaders(context, path);
  followTotals(context, path);
}
