/*
 * Marks each step that inserts cells along the row axis with the ids of the tables around its
 * place in the final workbook, and passes other steps on unchanged.
 */
import { containsSpan, fromA1Text, type RangePath, ShiftAxis, spanOf } from "@zorvy/ranges";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { cellsAfterStep } from "../instruction/cellsAfterStep.ts";
import type { EditInstruction } from "../instruction/EditInstruction.ts";
import { SheetOp } from "../instruction/SheetOp.ts";

/** Lets rows that come back say to which tables they belong in the workbook to which the steps lead. */
export function withTables(steps: readonly EditInstruction[], then: SpreadsheetModel): readonly EditInstruction[] {
  return steps.map((step, at) => {
    if (step.t !== SheetOp.InsertCells || step.md !== ShiftAxis.Y) return step;
    const later = steps.slice(at + 1);
    // The path of a step holds only at the moment it runs. If a later step inserts a row at 2,
    // rows inserted at 5 end up at 6, and null means that they are gone again.
    const place = later.reduce<RangePath | null>((path, next) => path && cellsAfterStep(path, next), step.path);
    const ofTables = place ? tablesAround(then, place) : [];
    return ofTables.length ? { ...step, ofTables } : step;
  });
}

function tablesAround({ worksheet }: SpreadsheetModel, path: RangePath): number[] {
  const [rows, columns] = [spanOf(path, ShiftAxis.Y), spanOf(path, ShiftAxis.X)];
  return (worksheet[path[0]]?.tableParts.tablePart ?? []).flatMap(({ table }) => {
    const [top, left, bottom, right] = fromA1Text(table?.ref ?? "") ?? [0, 0, -1, -1];
    // The rows must lie within the table, but its columns within those inserted.
    return containsSpan([top, bottom], rows) && containsSpan(columns, [left, right]) ? (table?.id ?? []) : [];
  });
}
