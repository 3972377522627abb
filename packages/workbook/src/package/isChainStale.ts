import { isEqual, type Task } from "@zorvy/utils";
import type { Cells } from "../model/Cells.ts";
import type { SpreadsheetModel } from "../model/SpreadsheetModel.ts";

/**
 * Whether the calculation chain that a workbook was opened with no longer lists just its formulas. Other programs
 * repair a file with such a chain, and make a new one where there is none.
 */
export function* isChainStale(model: SpreadsheetModel, opened: SpreadsheetModel): Task<boolean> {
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

/** The chain also says which formulas are arrays. */
function hasOtherFormulas(cells: Cells, others: Cells): boolean {
  let found = false;
  cells.walkFormulas((row, col, formula) => {
    const other = others.formulaAt(row, col);
    found ||= !other || (other.t === "array") !== (formula.t === "array");
  });
  return found;
}
