import type { RangeTransform } from "@zorvy/ranges";
import { type FormulaNode, type SpreadsheetModel, WorkbookDraft } from "@zorvy/workbook";
import { FormulaMover } from "./FormulaMover.ts";
import { SheetNames } from "./moveReferences.ts";
import { type CellPosition, findSharedFormulas } from "./sharedFormulas.ts";

/**
 * Returns, for each sheet, the formulas that a shift must check: their current positions, and their text after the
 * shift. Arrays and data tables aren't included.
 */
export function findMovedFormulas(
  model: SpreadsheetModel,
  changedSheet: number,
  transform: RangeTransform,
): (readonly [CellPosition, FormulaNode])[][] {
  const draft = new WorkbookDraft(model);
  new FormulaMover(SheetNames.of(model), { cells: transform, references: transform }).moveAll(draft, [changedSheet]);
  return model.worksheet.map((worksheet, sheet) => {
    if (!worksheet) return [];
    const moved = draft.model.worksheet[sheet]!.sheetData;
    const shared = findSharedFormulas(worksheet.sheetData);
    const found: [CellPosition, FormulaNode][] = [];
    worksheet.sheetData.walkFormulas((row, col, { t, si, v_ }) => {
      const text = t === "shared" ? shared.get(si)?.formula.v_ : v_;
      if (!text || t === "array" || t === "dataTable") return;
      if (sheet === changedSheet || text.includes("!")) found.push([[row, col], moved.formulaAt(row, col)!]);
    });
    return found;
  });
}
