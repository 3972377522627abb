import { CellStore } from "@zorvy/workbook";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { writeCells } from "../context/writeCells.ts";
import { type Change, formulaAfter } from "./Change.ts";

/** Rewrites the formulas of some sheets' cells for a change that moves none. The cells of a shared formula go on agreeing. */
export function rewriteCellFormulas(
  context: InstructionContext,
  change: Change,
  sheets: Iterable<number> = context.model.worksheet.keys(),
): void {
  for (const sheet of sheets) {
    const cells = context.model.worksheet[sheet]?.sheetData;
    const rows = new CellStore();
    cells?.walkFormulas((row, col, formula) => {
      if (!formula.v_ || formula.validation_ === false) return;
      const text = formulaAfter(change, formula.v_, [sheet, row, col]);
      if (text !== formula.v_) rows.setCell(row, col, { ...cells.cell(row, col), f: { ...formula, v_: text } });
    });
    writeCells(context, sheet, rows, true);
  }
}
