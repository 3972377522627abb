import { cellsAfterStep } from "@zorvy/instructions";
import { limitRangeToGrid, type RangePath, rangeOf } from "@zorvy/ranges";
import { ok, type Result } from "@zorvy/utils";
import { CellKind, rowStyleOf, type SpreadsheetModel, type WorksheetNode } from "@zorvy/workbook";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { refuse } from "../context/refuse.ts";
import { columnRuns } from "../lines/columns.ts";
import { setCellsLocked } from "./setCellsLocked.ts";

/** Refuses to change cells that a protected sheet locks. Forms leave some cells open to be filled in. */
export function requireUnlocked(
  { model }: Pick<InstructionContext, "model">,
  paths: readonly RangePath[],
): Result<undefined, "locked-cells"> {
  return paths.some((path) => hasLockedCell(model, path)) ? refuse("locked-cells") : ok();
}

/**
 * Opens the cells of an edit again, on sheets where it needed them to be open: it may have given them looks of cells
 * that are locked, and nobody could fill them in any more.
 */
export function keepUnlocked(context: InstructionContext, paths: readonly RangePath[]): void {
  const { before, steps } = context;
  for (const path of paths) {
    if (!before.worksheet[path[0]]?.sheetProtection?.sheet) continue;
    const after = steps.reduce<RangePath | null>((place, step) => place && cellsAfterStep(place, step), path);
    if (after) setCellsLocked(context, [after], false);
  }
}

/** Whether a range has a cell that can't be changed. */
export function hasLockedCell(model: SpreadsheetModel, path: RangePath): boolean {
  const worksheet = model.worksheet[path[0]];
  if (!worksheet?.sheetProtection?.sheet) return false;
  const isLocked = (style: number | undefined) => model.styleSheet.cellXfs.xf[style ?? 0]?.protection?.locked ?? true;
  const [top, left, bottom, right] = limitRangeToGrid(rangeOf(path));
  const { sheetData } = worksheet;
  return columnRuns(worksheet, [left, right]).some(({ first, last, column }) => {
    const isColumnLocked = isLocked(column?.style);
    let open = 0;
    let isFound = false;
    sheetData.walk([top, first, bottom, last], (row, col) => {
      if (isLocked(sheetData.styleAt(row, col))) isFound = true;
      open++;
      return isFound;
    });
    if (isFound || !isColumnLocked) return isFound;
    // Where there is no cell, the row may open what its column locks.
    sheetData.walkRows(top, bottom, (row, properties) => {
      if (isLocked(rowStyleOf(properties))) return;
      for (let col = first; col <= last; col++) if (sheetData.kindAt(row, col) === CellKind.None) open++;
    });
    return open < (bottom - top + 1) * (last - first + 1);
  });
}

/** Whether a protected sheet keeps the sizes of its rows or columns, and which of them are hidden. */
export function hasLockedLines({ sheetProtection }: WorksheetNode, lines: "rows" | "columns"): boolean {
  const { sheet = false, formatRows = true, formatColumns = true } = sheetProtection ?? {};
  return sheet && (lines === "rows" ? formatRows : formatColumns);
}
