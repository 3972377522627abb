import { type CellPath, containsCell } from "@zorvy/ranges";
import { CellStore } from "@zorvy/workbook";
import type { InstructionContext } from "../InstructionContext.ts";
import { arraysIn } from "./arraysIn.ts";
import { writeCells } from "./writeCells.ts";

/** Turns the array whose formula stands in a cell into plain values. One that had no room to spill leaves nothing. */
export function unlinkImportRangeCell(context: InstructionContext, [sheet, row, col]: CellPath): void {
  const array = arraysIn(context.model, [sheet, row, col, row, col]).find(({ root }) => containsCell(root, row, col));
  if (!array) return;
  const { sheetData } = context.worksheet(sheet);
  const cells = new CellStore();
  sheetData.walk(array.range, (row, col) =>
    cells.setCell(row, col, { ...sheetData.cell(row, col), spillRoot: undefined }),
  );
  const { s, t, v, is } = sheetData.cell(row, col)!;
  cells.setCell(row, col, t === "e" && v?.v_ === "#SPILL!" ? { s } : { s, t, v, is });
  writeCells(context, sheet, cells);
}
