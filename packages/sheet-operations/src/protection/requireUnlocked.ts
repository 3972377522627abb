import { cellsAfterStep } from "@zorvy/instructions";
import { limitRangeToGrid, type RangePath, rangeOf } from "@zorvy/ranges";
import { ok, type Result } from "@zorvy/utils";
import { CellKind, rowStyleOf, type SpreadsheetModel, type WorksheetNode } from "@zorvy/workbook";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { refuse } from "../context/refuse.ts";
import { columnSpans } from "../lines/columns.ts";
import { setCellsLocked } from "./setCellsLocked.ts";

/** Refuses changes of locked cells on a protected sheet. Forms have unlocked cells that can be filled in. */
export function requireUnlocked(
  { model }: Pick<InstructionContext, "model">,
  paths: readonly RangePath[],
): Result<undefined, "locked-cells"> {
  return paths.some((path) => hasLockedCell(model, path)) ? refuse("locked-cells") : ok();
}

/**
 * Unlocks cells again after an edit that required them to be unlocked. It may have given them the format of locked
 * cells, which users couldn't fill in any more.
 */
export function keepUnlocked(context: InstructionContext, paths: readonly RangePath[]): void {
  const { before, steps } = context;
  for (const path of paths) {
    if (!before.worksheet[path[0]]?.sheetProtection?.sheet) continue;
    const after = steps.reduce<RangePath | null>((place, step) => place && cellsAfterStep(place, step), path);
    if (after) setCellsLocked(context, [after], false);
  }
}

/** Whether a range contains a locked cell. */
export function hasLockedCell(model: SpreadsheetModel, path: RangePath): boolean {
  const worksheet = model.worksheet[path[0]];
  if (!worksheet?.sheetProtection?.sheet) return false;
  const isLocked = (style: number | undefined) => model.styleSheet.cellXfs.xf[style ?? 0]?.protection?.locked ?? true;
  const [top, left, bottom, right] = limitRangeToGrid(rangeOf(path));
  const { sheetData } = worksheet;
  return columnSpans(worksheet, [left, right]).some(({ first, last, column }) => {
    const isColumnLocked = isLocked(column?.style);
    let open = 0;
    let isFound = false;
    sheetData.walk([top, first, bottom, last], (row, col) => {
      if (isLocked(sheetData.styleAt(row, col))) isFound = true;
      open++;
      return isFound;
    });
    if (isFound || !isColumnLocked) return isFound;
    // Rows can unlock cells without an entry in the file even if their column is locked.
    sheetData.walkRows(top, bottom, (row, properties) => {
      if (isLocked(rowStyleOf(properties))) return;
      for (let col = first; col <= last; col++) if (sheetData.kindAt(row, col) === CellKind.None) open++;
    });
    return open < (bottom - top + 1) * (last - first + 1);
  });
}

/** Whether a protected sheet prevents changes to the size and visibility of its rows or columns. */
export function hasLockedLines({ sheetProtection }: WorksheetNode, lines: "rows" | "columns"): boolean {
  const { sheet = false, formatRows = true, formatColumns = true } = sheetProtection ?? {};
  return sheet && (lines === "rows" ? formatRows : formatColumns);
}
