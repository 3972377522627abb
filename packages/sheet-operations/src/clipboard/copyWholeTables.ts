import { fromA1Text, intersectRanges, limitRangeToGrid, type RangePath, rangeOf } from "@zorvy/ranges";
import { CellStore } from "@zorvy/workbook";
import { intersectsTable, tablesAndPivotTablesOf } from "../areas/tablesAndPivotTablesOf.ts";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { writeCells } from "../context/writeCells.ts";
import { adjustFormulaText } from "../following/ReferenceChange.ts";
import { addCopyOfTable, tableRenaming } from "../tables/copyTables.ts";
import { updateTableTexts } from "../values/updateTableTexts.ts";
import type { PasteLayout } from "./PasteLayout.ts";

/**
 * Creates copies of the tables whose cells were all copied, and makes the copied formulas refer to them. To be called
 * after the cells are pasted.
 */
export function copyWholeTables(context: InstructionContext, layout: PasteLayout): void {
  const { srcSheet, dstSheet } = layout;
  for (const { path, table } of tablesAndPivotTablesOf(context.model, srcSheet)) {
    if (!table || !layout.holds(rangeOf(path))) continue;
    for (const range of layout.repeatRefRanges(rangeOf(path))) {
      const landed: RangePath = [dstSheet, ...range];
      const filter = fromA1Text(context.worksheet(dstSheet).autoFilter.ref ?? "");
      const isWhole = range[2] - range[0] === path[3] - path[1] && range[3] - range[1] === path[4] - path[2];
      if (!isWhole || intersectsTable(context, landed) || (filter && intersectRanges(filter, range))) continue;
      const name = addCopyOfTable(context, table, landed);
      const renaming = tableRenaming(new Map([[table.displayName!.toLowerCase(), name]]));
      // If there are several copies, only the cells of the table certainly belong to its copy.
      const area = layout.repeats === 1 ? limitRangeToGrid(rangeOf(layout.dstPath)) : range;
      const cells = context.worksheet(dstSheet).sheetData.slice(area);
      const changed = new CellStore();
      cells.walkFormulas((row, col, formula) => {
        const text =
          formula.validation_ === false ? formula.v_ : adjustFormulaText(renaming, formula.v_, [dstSheet, row, col]);
        if (text !== formula.v_) changed.setCell(row, col, { ...cells.cell(row, col), f: { ...formula, v_: text } });
      });
      writeCells(context, dstSheet, changed);
      // The pasted cells may have overwritten headers of the original table, and thereby renamed its columns.
      updateTableTexts(context, landed);
    }
  }
}
