import type { RangePath } from "@zorvy/ranges";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { followHeaders } from "./followHeaders.ts";
import { followTotals } from "./followTotals.ts";

/**
 * Comes after cells have been written. A table says itself what its headers and totals are, and other programs repair a
 * file in which the cells say something else.
 */
export function followTableCells(context: InstructionContext, path: RangePath): void {
  followHeaders(context, path);
  followTotals(context, path);
}
