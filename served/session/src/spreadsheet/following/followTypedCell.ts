import type { CellPath } from "@zorvy/ranges";
import { rebaseFormula } from "@zorvy/shared-workbook";
import { mergeIndexOf } from "@zorvy/sheet-operations";
import { cellsAfterSteps, sheetsStore } from "@zorvy/spreadsheet-editor/shared";
import type { SharedChange } from "../SharedCommandManager.ts";

/**
 * Returns the new position of the cell that the user is typing into after a change by other users, and its formula with
 * adjusted references. Returns `undefined` if the cell has been deleted, merged into another one, overwritten with cut
 * cells or moved to another sheet.
 */
export function followTypedCell(
  sheetId: number,
  [row, col]: readonly [row: number, col: number],
  formula: string,
  { before, model, theirs }: SharedChange,
): { readonly cell: CellPath; readonly formula: string } | undefined {
  const sheet = before.workbook.sheets.sheet.findIndex((other) => other.sheetId === sheetId);
  const [newSheet = -1, newRow = 0, newCol = 0] = cellsAfterSteps([sheet, row, col, row, col], theirs.steps) ?? [];
  if (model.workbook.sheets.sheet[newSheet]?.sheetId !== sheetId || !sheetsStore.canShow(newSheet)) return undefined;
  const [top, left] = mergeIndexOf(model.worksheet[newSheet]!).at(newRow, newCol)?.range ?? [newRow, newCol];
  if (top !== newRow || left !== newCol) return undefined;
  return { cell: [newSheet, newRow, newCol], formula: rebaseFormula(formula, sheet, theirs) };
}
