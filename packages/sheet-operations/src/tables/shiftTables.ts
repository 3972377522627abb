import { SheetOp } from "@zorvy/instructions";
import {
  type CellShift,
  containsCell,
  containsSpan,
  type RangePath,
  rangeOf,
  ShiftAxis,
  type Span,
  spanLength,
  spanOf,
  splitsRange,
  transformRangeForCellShift,
  withSpan,
} from "@zorvy/ranges";
import { tablesAndPivotTablesOf } from "../areas/tablesAndPivotTablesOf.ts";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { applyReferenceChange } from "../following/applyReferenceChange.ts";
import { tableColumnsChange, tableRemoval } from "./tableChanges.ts";

export type TableRefusal = "tears-table" | "deletes-table-header" | "changes-query-table" | "tears-pivot-table";

/**
 * Why cells can't be inserted or deleted because of a table or a pivot table, or `undefined` if they can. Moving or
 * deleting a whole table is allowed.
 */
export function tableRefusal(context: InstructionContext, shift: CellShift): TableRefusal | undefined {
  const band = spanOf(shift.path, shift.md);
  for (const { path, table } of tablesAndPivotTablesOf(context.model, shift.path[0])) {
    if (splitsRange(path, shift)) return table ? "tears-table" : "tears-pivot-table";
    const next = transformRangeForCellShift(path, shift);
    if (!next || spanLength(spanOf(next, shift.md)) === spanLength(spanOf(path, shift.md))) continue;
    if (!table) return "tears-pivot-table";
    // The columns of this table come from its query, which the model doesn't contain.
    if (shift.md === ShiftAxis.X && table.tableType === "queryTable") return "changes-query-table";
    if (shift.md === ShiftAxis.X || shift.t === SheetOp.InsertCells || band[0] > path[1]) continue;
    if (table.headerRowCount !== 0) return "deletes-table-header";
    if (spanLength(spanOf(next, ShiftAxis.Y)) <= (table.totalsRowCount ?? 0)) return "tears-table";
  }
  return undefined;
}

/** The data rows of the tables that lose all their data rows by a deletion, but keep their header row. */
export function findEmptiedTableRows(context: InstructionContext, shift: CellShift): RangePath[] {
  return tablesAndPivotTablesOf(context.model, shift.path[0]).flatMap(({ path, table }) => {
    const next = transformRangeForCellShift(path, shift);
    if (!table || !next || shift.md !== ShiftAxis.Y || next[3] - next[1] === path[3] - path[1]) return [];
    const { headerRowCount = 1, totalsRowCount = 0 } = table;
    const data: Span = [path[1] + headerRowCount, path[3] - totalsRowCount];
    return containsSpan(spanOf(shift.path, ShiftAxis.Y), data) ? [withSpan(path, ShiftAxis.Y, data)] : [];
  });
}

/** Whether a deletion removes a whole table. */
export function deletesWholeTable(context: InstructionContext, shift: CellShift): boolean {
  return tablesAndPivotTablesOf(context.model, shift.path[0]).some(
    ({ path, table }) => table && !transformRangeForCellShift(path, shift),
  );
}

/** Replaces references to deleted tables and table columns by errors. To be called before the deletion. */
export function breakTableReferences(context: InstructionContext, shift: CellShift): void {
  const [sheet] = shift.path;
  for (const { path, table } of shift.t === SheetOp.DeleteCells ? tablesAndPivotTablesOf(context.model, sheet) : []) {
    if (!table) continue;
    if (!transformRangeForCellShift(path, shift)) applyReferenceChange(context, tableRemoval(sheet, table));
    else if (shift.md === ShiftAxis.X) {
      const columns = table.tableColumns?.tableColumn ?? [];
      const names = columns.map(({ name }, at) =>
        containsCell(rangeOf(shift.path), path[1], path[2] + at) ? undefined : name,
      );
      if (names.includes(undefined)) applyReferenceChange(context, tableColumnsChange(sheet, table, names));
    }
  }
}
