import { formulaTextAt } from "@zorvy/instructions";
import { CellStore } from "@zorvy/workbook";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { writeCells } from "../context/writeCells.ts";
import { adjustFormulaText, type ReferenceChange } from "./ReferenceChange.ts";

/** Rewrites the cell formulas of some sheets for a change that doesn't move cells. Shared formulas stay shared. */
export function rewriteCellFormulas(
  context: InstructionContext,
  change: ReferenceChange,
  sheets: Iterable<number> = context.model.worksheet.keys(),
): void {
  for (const sheet of sheets) {
    const cells = context.model.worksheet[sheet]?.sheetData;
    const rows = new CellStore();
    cells?.walkFormulas((row, col, formula) => {
      if (!formula.v_ || formula.validation_ === false) return;
      const text = adjustFormulaText(change, formula.v_, [sheet, row, col]);
      if (text !== formula.v_) rows.setCell(row, col, { ...cells.cell(row, col), f: { ...formula, v_: text } });
    });
    writeCells(context, sheet, rows, true);
  }
}

/**
 * Like `rewriteCellFormulas`, but for a change that can affect the cells of a shared formula differently. `mayChange`
 * quickly excludes most formulas.
 */
export function rewriteEachFormula(
  context: InstructionContext,
  change: ReferenceChange,
  mayChange: (text: string) => boolean = () => true,
): void {
  for (const sheet of context.model.worksheet.keys()) {
    const cells = context.model.worksheet[sheet]?.sheetData;
    const rows = new CellStore();
    cells?.walkFormulas((row, col, { t, si, ref, ...formula }) => {
      if (formula.validation_ === false || (t !== "shared" && !mayChange(formula.v_ ?? ""))) return;
      const text = formulaTextAt(cells, row, col);
      if (!text || !mayChange(text)) return;
      const next = adjustFormulaText(change, text, [sheet, row, col]);
      const f = t === "shared" ? { ...formula, v_: next } : { ...formula, t, ref, v_: next };
      if (next !== text) rows.setCell(row, col, { ...cells.cell(row, col), f });
    });
    writeCells(context, sheet, rows, true);
  }
}
