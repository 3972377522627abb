import type { CellPath } from "@zorvy/ranges";
import { followCell, withGrownTables } from "@zorvy/shared-workbook";
import { mergeIndexOf } from "@zorvy/sheet-operations";
import { sheetsStore } from "@zorvy/spreadsheet-editor/shared";
import type { SharedChange } from "../SharedCommandManager.ts";
import { nextEntryAfter } from "./nextEntryAfter.ts";
import { cellsBehind } from "./places.ts";

/**
 * Where a cell that the user types into is behind others' change, with a formula that still names the same cells. Nothing if they
 * have taken it away: it is deleted, merged into another one, below cut cells, or on a sheet that isn't
 * shown.
 */
export function followTypedCell(
  sheetId: number,
  [row, col]: readonly [row: number, col: number],
  formula: string,
  { before, model, reasons }: SharedChange,
) {
  const sheet = before.workbook.sheets.sheet.findIndex((other) => other.sheetId === sheetId);
  let typed: { readonly cell: CellPath; readonly formula: string } = { cell: [sheet, row, col], formula };
  for (const reason of reasons) {
    const [oldSheet, oldRow, oldCol] = typed.cell;
    const place = cellsBehind([oldSheet, oldRow, oldCol, oldRow, oldCol], reason.bundle);
    const followed = followCell(typed, [reason]);
    if (!place || place[0] !== followed?.cell[0]) return undefined;
    const cell: CellPath = [place[0], place[1], place[2]];
    typed = { cell, formula: withGrownTables(followed.formula, cell, model, reason.bundle) };
  }
  if (!sheetsStore.canShow(typed.cell[0])) return undefined;
  const [newSheet, ...place] = typed.cell;
  const cell = nextEntryAfter([row, col], place, before.worksheet[sheet]!, model.worksheet[newSheet]!);
  const [top, left] = mergeIndexOf(model.worksheet[newSheet]!).at(...cell)?.range ?? cell;
  return top === cell[0] && left === cell[1] ? { ...typed, cell: [newSheet, ...cell] as const } : undefined;
}
