import { SheetOp } from "@zorvy/instructions";
import type { Cells } from "@zorvy/workbook";
import type { InstructionContext } from "./InstructionContext.ts";

/** Writes cells into a sheet and leaves all others unchanged. A cell without any content or style is removed. */
export function writeCells(context: InstructionContext, sheet: number, cells: Cells, sideEffect = false): void {
  const area = cells.usedArea;
  if (area)
    context.add({
      t: SheetOp.UpdateCells,
      path: [sheet, ...area],
      rows: cells,
      sparse: true,
      ...(sideEffect && { sideEffect }),
    });
}
