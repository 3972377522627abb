import { type CellPath, containsCell } from "@zorvy/ranges";
import { CellKind, CellStore } from "@zorvy/workbook";
import { findArrayFormulas } from "../areas/findArrayFormulas.ts";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { writeCells } from "../context/writeCells.ts";

/**
 * Replaces the formula of a cell by its results. If an array formula had no space for its results, the cell becomes
 * empty. A formula whose only result is another error stays.
 */
export function unlinkImportRangeCell(context: InstructionContext, [sheet, row, col]: CellPath): void {
  const array = findArrayFormulas(context.model, [sheet, row, col, row, col]).find(({ root }) =>
    containsCell(root, row, col),
  );
  const { sheetData } = context.worksheet(sheet);
  if (!array && (!sheetData.formulaAt(row, col) || sheetData.kindAt(row, col) === CellKind.Error)) return;
  const cells = new CellStore();
  sheetData.walk(array?.range ?? [row, col, row, col], (row, col) =>
    cells.setCell(row, col, { ...sheetData.cell(row, col), spillRoot: undefined }),
  );
  const { s, t, v, is } = sheetData.cell(row, col)!;
  cells.setCell(row, col, t === "e" && v?.v_ === "#SPILL!" ? { s } : { s, t, v, is });
  writeCells(context, sheet, cells);
}
