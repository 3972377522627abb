import type { RangePath } from "@zorvy/ranges";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { updateTableHeaders } from "./updateTableHeaders.ts";
import { updateTableTotals } from "./updateTableTotals.ts";

/**
 * Updates the names of columns and the labels of totals that tables store in addition to their cells. To be called
 * after cells were written. Other programs report a file as damaged if these differ from the cells.
 */
export function updateTableTexts(context: InstructionContext, path: RangePath): void {
  updateTableHeaders(context, path);
  updateTableTotals(context, path);
}
