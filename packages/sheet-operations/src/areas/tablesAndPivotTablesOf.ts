import {
  type CellPath,
  containsRange,
  fromA1Text,
  intersectRanges,
  limitRangeToGrid,
  type RangePath,
  rangeOf,
} from "@zorvy/ranges";
import { ok, type Result } from "@zorvy/utils";
import type { PartNode, SpreadsheetModel } from "@zorvy/workbook";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { refuse } from "../context/refuse.ts";

export type TableNode = PartNode<"s:CT_Table">;

/** The ranges of a sheet that mustn't be torn, nor meet each other. Those without a `table` are pivot tables. */
export function tablesAndPivotTablesOf(
  model: SpreadsheetModel,
  sheet: number,
): { path: RangePath; table?: TableNode }[] {
  const { tableParts, pivotTables } = model.worksheet[sheet]!;
  const at = (ref = "", table?: TableNode) => {
    const range = fromA1Text(ref);
    return range ? [{ path: [sheet, ...limitRangeToGrid(range)] as const, table }] : [];
  };
  return [
    ...tableParts.tablePart.flatMap(({ table }) => at(table?.ref, table)),
    ...pivotTables.flatMap(({ location }) => at(location?.ref)),
  ];
}

/** Whether a range has cells of one of these. */
export function meetsTable({ model }: InstructionContext, path: RangePath): boolean {
  return tablesAndPivotTablesOf(model, path[0]).some((table) => intersectRanges(rangeOf(table.path), rangeOf(path)));
}

/** Whether a range has cells of a pivot table, other than those that are moved as a whole with `moved`. */
export function meetsPivotTable(model: SpreadsheetModel, path: RangePath, moved?: RangePath): boolean {
  return tablesAndPivotTablesOf(model, path[0]).some(({ path: pivot, table }) => {
    const isMoved = moved && moved[0] === pivot[0] && containsRange(rangeOf(moved), rangeOf(pivot));
    return !table && !isMoved && intersectRanges(rangeOf(pivot), rangeOf(path)) !== undefined;
  });
}

/** Refuses to write into pivot tables: they only show what they were made of. */
export function requireNoPivotTable(
  { model }: InstructionContext,
  path: RangePath,
  moved?: RangePath,
): Result<undefined, "in-pivot-table"> {
  return meetsPivotTable(model, path, moved) ? refuse("in-pivot-table") : ok();
}

/** The name of the table that a cell lies in. */
export function tableNameAt({ model }: InstructionContext, [sheet, ...cell]: CellPath): string | undefined {
  const tables = tablesAndPivotTablesOf(model, sheet);
  return tables.find(({ path, table }) => table && containsRange(rangeOf(path), [...cell, ...cell]))?.table
    ?.displayName;
}
