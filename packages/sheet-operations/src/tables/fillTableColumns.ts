/*
 * Walks over the tables that overlap the added range and copies each column's calculated formula
 * into those cells there that have no data yet, keeping their style. The new cells gather in a
 * separate `CellStore` and are written in one go at the end. Pivot tables come along in the loop
 * but have no columns, so nothing is filled for them.
 */
import { shiftFormulaRelative } from "@zorvy/formulas";
import { cellText, intersectRanges, type RangePath, rangeOf } from "@zorvy/ranges";
import { CellStore } from "@zorvy/workbook";
import { hasData } from "../areas/growToData.ts";
import { tablesAndPivotTablesOf } from "../areas/tablesAndPivotTablesOf.ts";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { writeCells } from "../context/writeCells.ts";

/** Writes the formulas of the table columns into the empty cells of a range that was added to a table. */
export function fillTableColumns(context: InstructionContext, added: RangePath): void {
  const [sheet] = added;
  const cells = new CellStore();
  for (const { path, table } of tablesAndPivotTablesOf(context.model, sheet)) {
    const { headerRowCount = 1, totalsRowCount = 0, tableColumns } = table ?? {};
    // Header and totals rows get no formulas: a table in A1:B5 with one header row and no totals
    // gives 1 and 4, counted from zero.
    const [first, last] = [path[1] + headerRowCount, path[3] - totalsRowCount];
    const blank = intersectRanges([first, path[2], last, path[4]], rangeOf(added));
    if (!blank) continue;
    for (let col = blank[1]; col <= blank[3]; col++) {
      const formula = tableColumns?.tableColumn[col - path[2]]?.calculatedColumnFormula;
      if (!formula?.v_) continue;
      for (let row = blank[0]; row <= blank[2]; row++) {
        const { sheetData } = context.worksheet(sheet);
        if (hasData(sheetData, [row, col, row, col])) continue;
        const s = sheetData.styleAt(row, col);
        const isArray = formula.array && { t: "array", ref: cellText(row, col) };
        // The column's formula counts as written for the first data row, so three rows further
        // down its relative references move by three.
        cells.setCell(row, col, {
          s,
          f: { v_: shiftFormulaRelative(formula.v_, [first, col], [row, col]), ...isArray },
        });
      }
    }
  }
  writeCells(context, sheet, cells);
}
