import { cellsAfterStep, type EditInstruction, hasContent, SheetOp } from "@zorvy/instructions";
import {
  containsSpan,
  fromA1Text,
  limitRangeToGrid,
  type RangePath,
  rangeOf,
  reverseShift,
  ShiftAxis,
  spanOf,
} from "@zorvy/ranges";
import type { SpreadsheetModel } from "@zorvy/workbook";

/**
 * Lets rows that come back say to which tables they belong in the workbook to which the steps lead from another one. The blank row goes that
 * stands there in their place, unless other users have written into it.
 */
export function withTables(
  steps: readonly EditInstruction[],
  now: SpreadsheetModel,
  then: SpreadsheetModel,
): readonly EditInstruction[] {
  const placed = withTablesOfRows(steps, then);
  if (!placed.some((step) => step.t === SheetOp.InsertCells && step.ofTables)) return placed;
  const marked = placed.map((step, at) =>
    isOfBlank(step, steps.slice(0, at), now) ? { ...step, ifBlank: true } : step,
  );
  return marked.filter((step, at) => !goesWithBlank(step, marked.slice(at + 1)));
}

/** Whether a step only writes into a blank row that is deleted then. It would empty what other users have written there. */
function goesWithBlank(step: EditInstruction, later: readonly EditInstruction[]): boolean {
  let place: RangePath | null = step.t === SheetOp.UpdateCells ? step.path : null;
  for (const next of place ? later : []) {
    place = place && cellsAfterStep(place, next);
    if (!place) return next.t === SheetOp.DeleteCells && !!next.ifBlank;
  }
  return false;
}

function isOfBlank(
  step: EditInstruction,
  before: readonly EditInstruction[],
  { worksheet }: SpreadsheetModel,
): boolean {
  if (step.t !== SheetOp.DeleteCells || step.md !== ShiftAxis.Y) return false;
  const shifts = before.filter((other) => other.t === SheetOp.InsertCells || other.t === SheetOp.DeleteCells);
  const place = shifts
    .map(reverseShift)
    .reduceRight<RangePath | null>((path, back) => path && cellsAfterStep(path, back), step.path);
  const cells = place && worksheet[place[0]]?.sheetData;
  return !!cells && !hasContent(cells, limitRangeToGrid(rangeOf(place)));
}

function withTablesOfRows(steps: readonly EditInstruction[], then: SpreadsheetModel): readonly EditInstruction[] {
  return steps.map((step, at) => {
    if (step.t !== SheetOp.InsertCells || step.md !== ShiftAxis.Y) return step;
    const later = steps.slice(at + 1);
    const place = later.reduce<RangePath | null>((path, next) => path && cellsAfterStep(path, next), step.path);
    const ofTables = place ? tablesAround(then, place) : [];
    return ofTables.length ? { ...step, ofTables } : step;
  });
}

function tablesAround({ worksheet }: SpreadsheetModel, path: RangePath): number[] {
  const [rows, columns] = [spanOf(path, ShiftAxis.Y), spanOf(path, ShiftAxis.X)];
  return (worksheet[path[0]]?.tableParts.tablePart ?? []).flatMap(({ table }) => {
    const [top, left, bottom, right] = fromA1Text(table?.ref ?? "") ?? [0, 0, -1, -1];
    return containsSpan([top, bottom], rows) && containsSpan(columns, [left, right]) ? (table?.id ?? []) : [];
  });
}
