/*
 * Checks a sort area before any row moves, and returns the first reason for refusal or ok. Arrays
 * are tested first, then the tables and pivot tables that intersect the area.
 */
import { containsSpan, intersectRanges, type RangePath, rangeOf } from "@zorvy/ranges";
import { isEqual, ok, type Result } from "@zorvy/utils";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { findArrayFormulas } from "../areas/findArrayFormulas.ts";
import { dataRowsOfTable, tablesAndPivotTablesOf } from "../areas/tablesAndPivotTablesOf.ts";
import { refuse } from "../context/refuse.ts";

/** Refuses ranges whose rows can't be sorted. */
export function requireSortable(
  model: SpreadsheetModel,
  path: RangePath,
): Result<undefined, "array-in-sort" | "tears-table" | "tears-pivot-table"> {
  if (meetsWiderArray(model, path)) return refuse("array-in-sort");
  const area = rangeOf(path);
  for (const { path: other, table } of tablesAndPivotTablesOf(model, path[0])) {
    if (!intersectRanges(rangeOf(other), area)) continue;
    if (!table) return refuse("tears-pivot-table");
    const body = dataRowsOfTable(table);
    const isInRows = containsSpan([body[0], body[2]], [area[0], area[2]]);
    const [columns, others] = [
      [body[1], body[3]],
      [area[1], area[3]],
    ] as const;
    // The sorted rows must lie within the table's data rows, which keeps its header out. Columns
    // may reach past the table or cover part of it, but a partial overlap at one side would tear
    // its rows.
    if (!isInRows || !(containsSpan(columns, others) || containsSpan(others, columns))) return refuse("tears-table");
  }
  return ok();
}

/** Whether a range intersects an array of several cells or a data table. Arrays of a single cell can be sorted. */
function meetsWiderArray(model: SpreadsheetModel, path: RangePath): boolean {
  const { sheetData } = model.worksheet[path[0]]!;
  // The type check also catches a data table that fills one cell.
  return findArrayFormulas(model, path).some(
    ({ root, range }) => !isEqual(root, range) || sheetData.formulaAt(root[0], root[1])?.t !== "array",
  );
}
