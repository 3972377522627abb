import { type FormulaReference, isSameName, mapFormulaReferences } from "@zorvy/formulas";
import { limitRangeToGrid, type Range, rangeOf } from "@zorvy/ranges";
import { CellStore } from "@zorvy/workbook";
import { tableNameAt, tablesAndPivotTablesOf } from "../areas/tablesAndPivotTablesOf.ts";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { writeCells } from "../context/writeCells.ts";
import { cellsOfTable } from "../references/cellsOfReference.ts";
import type { PasteLayout } from "./PasteLayout.ts";

/**
 * Adjusts copied formulas that refer to the current row of a table, which doesn't work outside the table. They refer to
 * the copied cells of the row if there are any, and otherwise to the original ones. To be called after the cells are
 * pasted.
 */
export function readCopiedRows(context: InstructionContext, layout: PasteLayout): void {
  const { srcSheet, dstSheet, rows, cols } = layout;
  if (!tablesAndPivotTablesOf(context.model, srcSheet).some(({ table }) => table)) return;
  const cells = context.worksheet(dstSheet).sheetData.slice(limitRangeToGrid(rangeOf(layout.dstPath)));
  const changed = new CellStore();
  cells.walkFormulas((row, col, formula) => {
    if (!formula.v_?.includes("#This Row") || !layout.fills([row, col, row, col])) return;
    const own = tableNameAt(context, [dstSheet, row, col]);
    const [fromRow, fromCol] = [rows.sourceOf(row), cols.sourceOf(col)];
    const map = (old: FormulaReference): FormulaReference => {
      if (old.kind !== "table" || !old.isOfOwnRow || isSameName(old.table, own)) return old;
      const data = cellsOfTable(context.model, old);
      if (data?.[0] !== srcSheet || fromRow < data[1] || fromRow > data[3]) return old;
      const source: Range = [fromRow, data[2], fromRow, data[4]];
      const right = col - fromCol;
      const absMap = ["", "", "", ""] as const;
      if (layout.holds(source)) return { kind: "range", path: [row, data[2] + right, row, data[4] + right], absMap };
      if (dstSheet === srcSheet && row === fromRow) return old;
      const reference = dstSheet === srcSheet ? undefined : context.model.workbook.sheets.sheet[srcSheet]!.name;
      return { kind: "range", path: source, absMap, reference };
    };
    const text = mapFormulaReferences(formula.v_, map);
    if (text !== formula.v_) changed.setCell(row, col, { ...cells.cell(row, col), f: { ...formula, v_: text } });
  });
  writeCells(context, dstSheet, changed, true);
}
