import { normalizeFormula } from "@zorvy/formulas";
import { formulaTextAt, SheetOp, type UpdateCells } from "@zorvy/instructions";
import type { CellPath } from "@zorvy/ranges";
import { CellStore, type Cells } from "@zorvy/workbook";
import { tableNameFor } from "../areas/tablesAndPivotTablesOf.ts";
import type { InstructionContext } from "../context/InstructionContext.ts";

/**
 * Writes cells of a sheet anew, each with a formula of its own: in the form in which it would be stored if it was typed
 * now, unless `keepsText` says that its text stays. The formulas of `cleared` go. All cells keep their values.
 */
export function buildSheetCellsUpdate(
  context: InstructionContext,
  sheet: number,
  cells: Cells,
  keepsText = false,
  cleared: Cells = new CellStore(),
): UpdateCells {
  const rows = CellStore.fork(cells);
  const { sheetData } = context.worksheet(sheet);
  cells.walkFormulas((row, col, { t, si: _si, ref, ...own }) => {
    const known = formulaTextAt(sheetData, row, col) ?? "";
    const text = keepsText ? known : storedText(context, [sheet, row, col], known);
    rows.setFormula(row, col, { ...own, ...(t !== "shared" && { t, ref }), v_: text });
  });
  cleared.walkFormulas((row, col) => {
    rows.copyCell(row, col, cleared);
    rows.setFormula(row, col, undefined);
  });
  return { t: SheetOp.UpdateCells, path: [sheet, -1, -1, -1, -1], rows, sparse: true, sideEffect: true };
}

/**
 * Rewrites the formulas of all sheets that are shared or not in the form in which they would be stored now, for who
 * reads cells one by one. Cells lose a shared formula of which the file has no text. Other sheets stay untouched.
 */
export function rewriteWorkbookFormulas(context: InstructionContext, keepsText = false): void {
  for (const [sheet, worksheet] of context.model.worksheet.entries()) {
    const [chosen, cleared] = [new CellStore(), new CellStore()];
    worksheet?.sheetData.walkFormulas((row, col, { t }) => {
      const { sheetData } = worksheet;
      const text = formulaTextAt(sheetData, row, col);
      const isOutdated = !!text && !keepsText && storedText(context, [sheet, row, col], text) !== text;
      if (t === "shared" && !text) cleared.copyCell(row, col, sheetData);
      else if (t === "shared" || isOutdated) chosen.copyCell(row, col, sheetData);
    });
    if (chosen.usedArea || cleared.usedArea) {
      context.add(buildSheetCellsUpdate(context, sheet, chosen, keepsText, cleared));
    }
  }
}

/** What can't be read stays as it is. */
function storedText(context: InstructionContext, cell: CellPath, text: string): string {
  const { valid, value } = normalizeFormula(`=${text}`, tableNameFor(context, cell, text));
  return valid ? value.slice(1) : text;
}
