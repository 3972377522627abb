import { findMovedFormulas } from "@zorvy/instructions";
import type { RangeTransform } from "@zorvy/ranges";
import { CellStore } from "@zorvy/workbook";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { writeCells } from "../context/writeCells.ts";

/**
 * Removes all formulas from their cells, so that many shifts don't rewrite them each time. Returns a function that
 * writes the formulas back afterwards, adjusted once for all shifts. Arrays are adjusted as usual.
 */
export function detachFormulas(
  context: InstructionContext,
  changedSheet: number,
  transform: RangeTransform,
): () => void {
  const formulas = findMovedFormulas(context.model, changedSheet, transform);
  const write = (areBack: boolean) => {
    for (const [sheet, list] of formulas.entries()) {
      const cells = context.model.worksheet[sheet]?.sheetData;
      const rows = new CellStore();
      for (const [place, formula] of list) {
        const now = areBack ? transform([sheet, ...place, ...place]) : ([sheet, ...place] as const);
        if (!now) continue;
        rows.copyCell(now[1], now[2], cells!);
        rows.setFormula(now[1], now[2], areBack ? formula : undefined);
      }
      writeCells(context, sheet, rows, true);
    }
  };
  write(false);
  return () => write(true);
}
