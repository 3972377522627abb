import { normalizeFormula } from "@zorvy/formulas";
import { formulaTextAt, SheetOp, type UpdateCells } from "@zorvy/instructions";
import type { CellPath } from "@zorvy/ranges";
import { CellStore, type Cells } from "@zorvy/workbook";
import { tableNameFor } from "../areas/tablesAndPivotTablesOf.ts";
import type { InstructionContext } from "../context/InstructionContext.ts";

/**
 * Returns the instruction that gives each of the `cells` its own formula. The formulas are stored as if they were typed
 * now, or with `keepsText` without changes. The cells of `cleared` lose their formulas. All cells keep their values.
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
 * Rewrites shared formulas on all sheets, so that each cell has its own formula. Also rewrites formulas that would be
 * stored in another form if they were typed now. A cell loses its formula if the file doesn't contain the text of the
 * shared formula. Sheets without such formulas don't change.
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

/** A formula that can't be parsed doesn't change. */
function storedText(context: InstructionContext, cell: CellPath, text: string): string {
  const { valid, value } = normalizeFormula(`=${text}`, tableNameFor(context, cell, text));
  return valid ? value.slice(1) : text;
}
