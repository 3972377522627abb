import { WHOLE_SHEET } from "@zorvy/ranges";
import { CellKind } from "@zorvy/workbook";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { emptyCells } from "./emptyCells.ts";

/** Removes the pictures with the given names from the workbook, and empties the cells that show them. */
export function removeCellPictures(context: InstructionContext, names: readonly string[]): void {
  for (const [sheet, node] of context.model.worksheet.entries()) {
    const cells = node?.sheetData;
    cells?.walk(WHOLE_SHEET, (row, col) => {
      const name = cells.kindAt(row, col) === CellKind.Error && cells.cell(row, col)!.zorvyVm;
      if (name && names.includes(name)) emptyCells(context, [sheet, row, col, row, col]);
    });
  }
  for (const name of names) context.update(["zorvyRichData", "richData"], name);
}
