import { CellStore } from "@zorvy/workbook";
import type { EditInstruction } from "./EditInstruction.ts";
import { SheetOp } from "./SheetOp.ts";

/**
 * Returns how many cells an instruction contains as a store, to estimate its memory. Short arrays of rows aren't
 * counted.
 */
export function cellCountOf(step: EditInstruction): number {
  if (step.t !== SheetOp.AddWorksheet) return "rows" in step && step.rows instanceof CellStore ? step.rows.size : 0;
  const { content } = step.rollbackData ?? {};
  const cells: unknown = typeof content === "object" ? content.sheetData : undefined;
  return cells instanceof CellStore ? cells.size : 0;
}
