import { LOST_REFERENCE, shiftFormulaRelative } from "@zorvy/formulas";
import { formulaTextAt } from "@zorvy/instructions";
import type { RangePath } from "@zorvy/ranges";
import type { TableNode } from "../areas/tablesAndPivotTablesOf.ts";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { EditedField } from "../following/EditedField.ts";

export interface PlacedTable {
  readonly path: RangePath;
  readonly table: TableNode;
  /** Which of its sheet's tables it is. */
  readonly index: number;
}

/**
 * The formula of a table's column is the one of its first row. Others may have deleted that, and what it read there, so the next cell of the
 * column tells how it goes on, or the `old` table if no cell has it any more.
 */
export function mendColumnFormulas(
  context: InstructionContext,
  placed: PlacedTable,
  old: PlacedTable | undefined,
): void {
  const [sheet, , left, bottom] = placed.path;
  const [first, last] = [firstRowOf(placed), bottom - (placed.table.totalsRowCount ?? 0)];
  const columns = columnsOf(placed);
  const { sheetData } = context.worksheet(sheet);
  for (const [at, { calculatedColumnFormula }] of columns.entries()) {
    if (!calculatedColumnFormula?.v_?.includes(LOST_REFERENCE)) continue;
    const texts = Array.from({ length: last - first + 1 }, (_, row) =>
      formulaTextAt(sheetData, first + row, left + at),
    );
    const row = texts.findIndex((text) => text && !text.includes(LOST_REFERENCE));
    const isSame = !!old && columnsOf(old).length === columns.length && old.path[2] === left;
    const former = isSame && columnsOf(old)[at]?.calculatedColumnFormula?.v_;
    const [text, from] = row < 0 ? [former, old && firstRowOf(old)] : [texts[row], first + row];
    if (!text || from === undefined) continue;
    const path = [
      "worksheet",
      sheet,
      "tableParts",
      "tablePart",
      placed.index,
      "table",
      "tableColumns",
      "tableColumn",
      at,
    ];
    const formula = new EditedField(context, [...path, "calculatedColumnFormula", "v_"]);
    formula.set(shiftFormulaRelative(text, [from, left + at], [first, left + at]));
  }
}

function columnsOf({ table }: PlacedTable) {
  return table.tableColumns?.tableColumn ?? [];
}

function firstRowOf({ path, table }: PlacedTable): number {
  return path[1] + (table.headerRowCount ?? 1);
}
