import { followCell } from "@zorvy/instructions";
import { mergeIndexOf } from "@zorvy/sheet-operations";
import type { CommittedChange } from "../editing/CommandManager.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";

/**
 * Where a cell that the user types into is behind others' change, with a formula that still names the same cells. Nothing if they
 * have taken it away: it is deleted, merged into another one, or on a sheet that isn't shown any more.
 */
export function followTypedCell(
  sheetId: number,
  [row, col]: readonly [row: number, col: number],
  formula: string,
  { before, model, reasons }: CommittedChange,
) {
  const sheet = before.workbook.sheets.sheet.findIndex((other) => other.sheetId === sheetId);
  const typed = followCell({ cell: [sheet, row, col], formula }, reasons);
  if (!typed || !sheetsStore.canShow(typed.cell[0])) return undefined;
  const [newSheet, ...cell] = typed.cell;
  const [top, left] = mergeIndexOf(model.worksheet[newSheet]!).at(...cell)?.range ?? cell;
  return top === cell[0] && left === cell[1] ? typed : undefined;
}
