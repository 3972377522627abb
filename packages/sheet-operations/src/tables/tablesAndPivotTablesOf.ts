import {
  type CellPath,
  containsRange,
  fromA1Text,
  intersectRanges,
  limitRangeToGrid,
  type RangePath,
  rangeOf,
} from "@zorvy/ranges";
import type { PartNode, SpreadsheetModel } from "@zorvy/workbook";
import type { InstructionContext } from "../InstructionContext.ts";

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

/** The name of the table that a cell lies in. */
export function tableNameAt({ model }: InstructionContext, [sheet, ...cell]: CellPath): string | undefined {
  const tables = tablesAndPivotTablesOf(model, sheet);
  return tables.find(({ path, table }) => table && containsRange(rangeOf(path), [...cell, ...cell]))?.table
    ?.displayName;
}
