import { isSheetChange, SheetOp } from "@zorvy/instructions";
import {
  type CellShift,
  limitRangeToGrid,
  type RangePath,
  rangeOf,
  reverseShift,
  transformRangeForCellShift,
} from "@zorvy/ranges";
import { groupBy } from "@zorvy/utils";
import { CellKind, type Cells } from "@zorvy/workbook";
import type { InstructionContext } from "../context/InstructionContext.ts";
import type { RowMeasure } from "../context/SheetContext.ts";
import { updateLines } from "../lines/updateLines.ts";
import { areasToFit } from "./areasToFit.ts";

/** So many rows of a sheet are measured with one change. Of others that are too low, the sheet in the window finds out by itself. */
const MOST_ROWS = 400;
/** A pixel more or less makes no other height, in points. */
const TOLERANCE = 0.76;

/**
 * Ends a change of the user's: rows whose contents need more or less than before it get the height for that, so no operation has
 * to think of it. Rows with a height of the user's own keep it. Where texts can't be measured, nothing changes.
 */
export function fitRowHeights(context: InstructionContext): void {
  const { host, before } = context;
  const steps = context.steps.filter(({ sideEffect }) => !sideEffect);
  // Sheets come and go with their rows as they are.
  if (!host.measureRows || steps.some(isSheetChange)) return;
  const shifts = steps.filter((step) => step.t === SheetOp.InsertCells || step.t === SheetOp.DeleteCells).reverse();
  for (const [sheet, areas] of groupBy(areasToFit(steps), ([sheet]) => sheet)) {
    const [measure, measureBefore] = [host.measureRows(context.model, sheet), host.measureRows(before, sheet)];
    const heights = new Map<number, number>();
    for (const row of rowsToMeasure(context, sheet, areas, measure)) {
      const { ht } = context.worksheet(sheet).sheetData.rowProperties(row) ?? {};
      const height = ht ?? measure.usualHeight;
      const needed = neededHeight(measure, row);
      if (Math.abs(needed - height) < TOLERANCE) continue;
      if (needed < height && awaitsResult(context.worksheet(sheet).sheetData, row)) continue;
      const rowBefore = placeBefore(sheet, row, shifts);
      const isAsBefore =
        rowBefore !== undefined && before.worksheet[sheet]!.sheetData.rowProperties(rowBefore)?.ht === ht;
      const neededBefore = isAsBefore ? neededHeight(measureBefore, rowBefore) : 0;
      // Many files give rows heights for other reasons than their contents.
      if (Math.sign(needed - neededBefore) === Math.sign(needed - height)) heights.set(row, needed);
    }
    if (!heights.size) continue;
    const rows = [...heights.keys()];
    updateLines(context, SheetOp.UpdateRows, sheet, [Math.min(...rows), Math.max(...rows)], (row) =>
      heights.has(row) ? [["ht", heights.get(row)!]] : undefined,
    );
  }
}

/** Those that may need more than others, and those that have another height than most. */
function rowsToMeasure(
  context: InstructionContext,
  sheet: number,
  areas: readonly RangePath[],
  { mayGrow, usualHeight }: RowMeasure,
): Set<number> {
  const { sheetData } = context.worksheet(sheet);
  const rows = new Set<number>();
  const add = (row: number) => {
    const { ht, customHeight } = sheetData.rowProperties(row) ?? {};
    // Files also hide a row by giving it no height.
    if (rows.size < MOST_ROWS && !customHeight && ht !== 0) rows.add(row);
  };
  for (const area of areas) {
    const [top, , bottom] = limitRangeToGrid(rangeOf(area));
    sheetData.walkRows(top, bottom, (row, { ht }) => {
      if (ht !== undefined && Math.abs(ht - usualHeight) >= TOLERANCE) add(row);
    });
    const visit = (row: number, col: number) => {
      if (!rows.has(row) && mayGrow(row, col)) add(row);
      return rows.size === MOST_ROWS;
    };
    if (rows.size < MOST_ROWS) sheetData.walk(rangeOf(area), visit, { byColumns: true });
  }
  return rows;
}

function neededHeight(measure: RowMeasure, row: number): number {
  return Math.max(measure.neededHeight(row), measure.usualHeight);
}

/** Whether a row has a formula that is still to be calculated: nobody knows yet how much room it takes. */
function awaitsResult(cells: Cells, row: number): boolean {
  let isFound = false;
  cells.walk([row, -1, row, -1], (_, col) => {
    isFound = cells.kindAt(row, col) === CellKind.Blank && cells.formulaAt(row, col) !== undefined;
    return isFound;
  });
  return isFound;
}

/** The index that a row had before some shifts, of which the last comes first. Nothing for one that they have inserted. */
function placeBefore(sheet: number, row: number, shifts: readonly CellShift[]): number | undefined {
  let path: RangePath | null = [sheet, row, -1, row, -1];
  for (const shift of shifts) path &&= transformRangeForCellShift(path, reverseShift(shift));
  return path?.[1];
}
