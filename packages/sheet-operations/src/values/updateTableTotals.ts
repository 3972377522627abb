import { formulaTextAt } from "@zorvy/instructions";
import { fromA1Text, intersectRanges, limitRangeToGrid, type RangePath, rangeOf } from "@zorvy/ranges";
import { CellKind, type SpreadsheetModel } from "@zorvy/workbook";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { EditedField } from "../following/EditedField.ts";
import { storedTextAt } from "./storedTextAt.ts";

/**
 * Updates the labels and functions that the columns of tables store for their total cells, for the total cells within a
 * range. If such a cell has a new formula, the column no longer names a total function.
 */
export function updateTableTotals(context: InstructionContext, path: RangePath): void {
  const [sheet] = path;
  const { tableParts } = context.worksheet(sheet);
  for (const [index, { table }] of tableParts.tablePart.entries()) {
    const range = fromA1Text(table?.ref ?? "");
    if (!range || !table?.totalsRowCount) continue;
    const [, left, row, right] = limitRangeToGrid(range);
    const [, first, , last] = intersectRanges([row, left, row, right], rangeOf(path)) ?? [0, 0, 0, -1];
    const columns = ["worksheet", sheet, "tableParts", "tablePart", index, "table", "tableColumns", "tableColumn"];
    for (let col = first; col <= last; col++) {
      const { sheetData } = context.worksheet(sheet);
      const formula = formulaTextAt(sheetData, row, col);
      const kind = sheetData.kindAt(row, col);
      const isText = !formula && (kind === CellKind.SharedString || kind === CellKind.InlineString);
      const column = new EditedField(context, [...columns, col - left]);
      column.at("totalsRowLabel").adapt((isText && storedTextAt(context.model, [sheet, row, col])) || undefined);
      if (formula && formula === formerTotal(context.before, table.id, col - left)) continue;
      for (const field of ["totalsRowFunction", "totalsRowFormula"]) column.at(field).adapt(undefined);
    }
  }
}

/** Returns the formula of a total before the edit, which may have moved the table. */
function formerTotal({ worksheet }: SpreadsheetModel, id: number | undefined, column: number): string | undefined {
  for (const sheet of worksheet) {
    const found = sheet?.tableParts.tablePart.find(({ table }) => table?.id === id);
    const range = fromA1Text(found?.table?.ref ?? "");
    if (range) return formulaTextAt(sheet!.sheetData, range[2], range[1] + column);
  }
  return undefined;
}
