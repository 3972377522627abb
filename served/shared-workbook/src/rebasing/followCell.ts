import { cellsOf, type EditInstruction, SheetOp } from "@zorvy/instructions";
import type { CellPath } from "@zorvy/ranges";
import { CellStore } from "@zorvy/workbook";
import { VALUE } from "./CellFormats.ts";
import type { NewerCells } from "./newerCells.ts";
import type { Reason } from "./Reason.ts";
import { rebaseEdits } from "./rebaseEdits.ts";

/** A cell that the user is typing into, and what the formula says so far, without its "=". */
export interface TypedFormula {
  readonly cell: CellPath;
  readonly formula: string;
}

/** Where the cell is behind other users' bundles, with a formula that still names the same cells. Nothing if the cell is gone. */
export function followCell({ cell, formula }: TypedFormula, reasons: readonly Reason[]): TypedFormula | undefined {
  const [sheet, row, col] = cell;
  const rows = new CellStore();
  rows.setCell(row, col, { f: { v_: formula } });
  const cells: NewerCells = { t: SheetOp.UpdateCells, path: [sheet, row, col, row, col], rows, changes: VALUE };
  let typed: readonly EditInstruction[] = [cells];
  for (const reason of reasons) typed = rebaseEdits(typed, reason).bundle;
  const [step] = typed;
  if (step?.t !== SheetOp.UpdateCells) return undefined;
  const [newSheet, newRow, newCol] = step.path;
  const { v_ } = cellsOf(step.rows).formulaAt(newRow, newCol)!;
  return { cell: [newSheet, newRow, newCol], formula: v_ };
}
