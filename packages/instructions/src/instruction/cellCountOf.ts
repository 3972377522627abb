import { CellStore } from "@zorvy/workbook";
import type { EditInstruction } from "./EditInstruction.ts";
import { SheetOp } from "./SheetOp.ts";

/** How many cells an instruction holds in a store, to estimate its memory. Short lists of rows don't count. */
export function cellCountOf(step: EditInstruction): number {
  if (step.t !== SheetOp.AddWorksheet) return "rows" in step && step.rows instanceof CellStore ? step.rows.size : 0;
  const { content } = step.rollbackData ?? {};
  const cells: unknown = typeof content === "object" ? content.sheetData : undefined;
  return cells instanceof CellStore ? cells.size : 0;
}
