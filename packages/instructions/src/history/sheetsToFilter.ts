import { isWholeRows, type RangePath, rangeOf } from "@zorvy/ranges";
import type { ModelPath, SpreadsheetModel } from "@zorvy/workbook";
import { cellsAfterStep, movesCells } from "../instruction/cellsAfterStep.ts";
import { cellsOf } from "../instruction/cellsOf.ts";
import type { EditInstruction } from "../instruction/EditInstruction.ts";
import { SheetOp } from "../instruction/SheetOp.ts";
import { isElementInstruction, placeOf } from "../rebasing/overElements.ts";
import { isSorting } from "../rebasing/overSorting.ts";
import type { Reason } from "../rebasing/Reason.ts";

/** Whether a step hides or shows rows as a filter has wanted it. */
export function isFiltering(step: EditInstruction): boolean {
  return step.t === SheetOp.UpdateRows && !!step.byFilter;
}

/**
 * The sheets whose filters may have to hide other rows once these steps are done. What is typed stays in sight, and so do blank rows that
 * are inserted.
 */
export function sheetsToFilter(steps: readonly EditInstruction[]): ReadonlySet<number> {
  const sheets = steps.flatMap((step) => {
    if (isElementInstruction(step)) return changesFilter(placeOf(step)) ? Number(step.path[1]) : [];
    const bringsRows = step.t === SheetOp.InsertCells && !!step.rows && !!cellsOf(step.rows).usedArea;
    return isSorting(step) || isFiltering(step) || bringsRows ? step.path[0] : [];
  });
  return new Set(sheets);
}

/** The cells, wherever they are by now, that these steps have written. Whoever types into a row that others hide wants to see it. */
export function cellsWritten(steps: readonly EditInstruction[]): readonly RangePath[] {
  let written: readonly RangePath[] = [];
  for (const step of steps) {
    written = cellsAfter(written, step);
    if (step.t === SheetOp.UpdateCells && !step.sideEffect) written = [...written, step.path];
  }
  return written;
}

/**
 * Shows the rows again that others have inserted in the workbook, and that a filter has hidden behind them: whoever made it hasn't seen
 * them yet.
 */
export function showInsertedRows(
  model: SpreadsheetModel,
  reasons: readonly Reason[],
  steps: readonly EditInstruction[],
): readonly EditInstruction[] {
  let inserted: readonly RangePath[] = [];
  for (const { bundle, mark } of reasons)
    for (const step of bundle) {
      inserted = cellsAfter(inserted, step);
      // What they bring back by undo has been there before.
      const isNew = step.t === SheetOp.InsertCells && isWholeRows(rangeOf(step.path)) && !mark?.takesBack;
      if (isNew) inserted = [...inserted, step.path];
    }
  const isShown = ([sheet, top]: RangePath) => !model.worksheet[sheet]?.sheetData.rowProperties(top)?.hidden;
  const sheets = sheetsToFilter(steps);
  return steps
    .reduce(cellsAfter, inserted.filter(isShown))
    .filter(([sheet]) => sheets.has(sheet))
    .map((path) => ({ t: SheetOp.UpdateRows, path, props: [["hidden", null]], byFilter: true }));
}

function cellsAfter(paths: readonly RangePath[], step: EditInstruction): readonly RangePath[] {
  if (!paths.length || !movesCells(step)) return paths;
  return paths.map((path) => cellsAfterStep(path, step)).filter((path) => path !== null);
}

/** Whether a filter may ask for something else. Its range and the places of its columns only follow the cells. */
function changesFilter(place: ModelPath): boolean {
  return place.includes("autoFilter") && !place.includes("sortState") && !/^(ref|colId)$/.test(`${place.at(-1)}`);
}

/**
 * Shows rows that a filter may have hidden before they are deleted. Whoever brings them back finds it gone, or asks it again, and they
 * would stay hidden for good.
 */
export function showDeletedRows({ worksheet }: SpreadsheetModel, step: EditInstruction): EditInstruction[] {
  if (step.t !== SheetOp.DeleteCells || !isWholeRows(rangeOf(step.path))) return [];
  const [sheet] = step.path;
  const { autoFilter, tableParts } = worksheet[sheet]!;
  const filters = [autoFilter, ...tableParts.tablePart.map(({ table }) => table?.autoFilter)];
  if (!filters.some((filter) => filter?.filterColumn.length)) return [];
  return [{ t: SheetOp.UpdateRows, path: step.path, props: [["hidden", null]], byFilter: true }];
}
