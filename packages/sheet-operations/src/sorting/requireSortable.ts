import { containsRange, intersectRanges, type RangePath, rangeOf } from "@zorvy/ranges";
import { isEqual, ok, type Result } from "@zorvy/utils";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { arraysIn } from "../areas/arraysIn.ts";
import { bodyOfTable, tablesAndPivotTablesOf } from "../areas/tablesAndPivotTablesOf.ts";
import { refuse } from "../context/refuse.ts";

/** Refuses cells that can't change places with others of their columns. */
export function requireSortable(
  model: SpreadsheetModel,
  path: RangePath,
): Result<undefined, "array-in-sort" | "tears-table" | "tears-pivot-table"> {
  if (meetsWiderArray(model, path)) return refuse("array-in-sort");
  const area = rangeOf(path);
  for (const { path: other, table } of tablesAndPivotTablesOf(model, path[0])) {
    if (!intersectRanges(rangeOf(other), area)) continue;
    if (!table) return refuse("tears-pivot-table");
    if (!containsRange(bodyOfTable(table), area)) return refuse("tears-table");
  }
  return ok();
}

/** Whether a range has cells of a formula that fills several, or of a data table. Others go with their rows. */
function meetsWiderArray(model: SpreadsheetModel, path: RangePath): boolean {
  const { sheetData } = model.worksheet[path[0]]!;
  return arraysIn(model, path).some(
    ({ root, range }) => !isEqual(root, range) || sheetData.formulaAt(root[0], root[1])?.t !== "array",
  );
}
