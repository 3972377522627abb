import type { CellPath } from "@zorvy/ranges";
import { formulaAfter } from "@zorvy/shared-workbook";
import { mergeIndexOf } from "@zorvy/sheet-operations";
import { cellsAfterSteps, sheetsStore } from "@zorvy/spreadsheet-editor/shared";
import type { SharedChange } from "../SharedCommandManager.ts";

/**
 * Where a cell that the user types into is behind others' change, with a formula that still names the same cells.
 * Nothing if they have taken it away: it is deleted, merged into another one, below cut cells, or on another sheet.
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
  return { cell: [newSheet, newRow, newCol], formula: formulaAfter(formula, sheet, theirs) };
}
