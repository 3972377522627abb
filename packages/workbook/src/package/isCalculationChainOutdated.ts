import { isEqual, type Task } from "@zorvy/utils";
import type { Cells } from "../model/Cells.ts";
import type { SpreadsheetModel } from "../model/SpreadsheetModel.ts";

/**
 * Whether the calculation chain of the opened file no longer matches the formulas. Other programs report such a file as
 * damaged, but create a new chain if there is none.
 */
export function* isCalculationChainOutdated(model: SpreadsheetModel, opened: SpreadsheetModel): Task<boolean> {
  const idsOf = ({ workbook }: SpreadsheetModel) => workbook.sheets.sheet.map(({ sheetId }) => sheetId);
  if (!isEqual(idsOf(model), idsOf(opened))) return true;
  for (const [sheet, worksheet] of model.worksheet.entries()) {
    const [cells, before] = [worksheet?.sheetData, opened.worksheet[sheet]?.sheetData];
    if (cells === before) continue;
    if (!cells || !before || hasOtherFormulas(cells, before)) return true;
    yield;
    if (hasOtherFormulas(before, cells)) return true;
    yield;
  }
  return false;
}

/** The chain also contains which formulas are arrays. */
function hasOtherFormulas(cells: Cells, others: Cells): boolean {
  let found = false;
  cells.walkFormulas((row, col, formula) => {
    const other = others.formulaAt(row, col);
    found ||= !other || (other.t === "array") !== (formula.t === "array");
  });
  return found;
}
