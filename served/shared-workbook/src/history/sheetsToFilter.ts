import { cellsOf, type EditInstruction, SheetOp } from "@zorvy/instructions";
import { isWholeRows, rangeOf } from "@zorvy/ranges";
import type { ModelPath, SpreadsheetModel } from "@zorvy/workbook";
import { isElementInstruction, placeOf } from "../rebasing/overElements.ts";
import { isSorting } from "../rebasing/overSorting.ts";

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
