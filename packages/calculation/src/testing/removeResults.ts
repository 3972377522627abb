/*
 * Clears stored results in a draft while walking the formulas of the original model, so that
 * values found later come from a new calculation.
 */
import { fromA1Text, limitRangeToGrid } from "@zorvy/ranges";
import { type CellNode, type SpreadsheetModel, WorkbookDraft } from "@zorvy/workbook";

/** Returns a copy of a workbook without results, except for those of unsupported formulas. */
export function removeResults(model: SpreadsheetModel): SpreadsheetModel {
  const draft = new WorkbookDraft(model);
  model.worksheet.forEach((worksheet, sheet) => {
    const cells = worksheet && draft.cells(sheet)!;
    worksheet?.sheetData.walkFormulas((row, col, { t, ref = "", validation_: isValid }) => {
      if (t === "dataTable" || isValid === false) return;
      // An array formula has results in all cells of `ref`, so A1:A3 clears three cells. Others
      // clear their own cell.
      const [top, left, bottom, right] = limitRangeToGrid((t === "array" && fromA1Text(ref)) || [row, col, row, col]);
      for (let r = top; r <= bottom; r++) {
        for (let c = left; c <= right; c++) {
          const { t: _t, v: _v, ...cell }: CellNode = cells!.cell(r, c) ?? {};
          cells!.setCell(r, c, cell);
        }
      }
    });
  });
  return draft.finish();
}
