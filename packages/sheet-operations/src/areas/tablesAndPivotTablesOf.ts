import { extractFormulaPaths, isSameName } from "@zorvy/formulas";
import {
  type CellPath,
  containsRange,
  fromA1Text,
  intersectRanges,
  limitRangeToGrid,
  type Range,
  type RangePath,
  rangeOf,
} from "@zorvy/ranges";
import { ok, type Result } from "@zorvy/utils";
import type { PartNode, SpreadsheetModel } from "@zorvy/workbook";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { refuse } from "../context/refuse.ts";

export type TableNode = PartNode<"s:CT_Table">;
type PivotTableNode = PartNode<"s:CT_pivotTableDefinition">;

/**
 * Returns the tables and pivot tables of a sheet, whose ranges mustn't be split or overlap. Pivot tables have no
 * `table`.
 */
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

/** Returns the rows of a table between its header and its totals. */
export function dataRowsOfTable({ ref = "", headerRowCount = 1, totalsRowCount = 0 }: TableNode): Range {
  const [top, left, bottom, right] = limitRangeToGrid(fromA1Text(ref)!);
  return [top + headerRowCount, left, bottom - totalsRowCount, right];
}

/** Whether a range intersects a table or a pivot table. */
export function intersectsTable({ model }: InstructionContext, path: RangePath): boolean {
  return tablesAndPivotTablesOf(model, path[0]).some((table) => intersectRanges(rangeOf(table.path), rangeOf(path)));
}

/** Whether a range intersects a pivot table, other than those that are moved as a whole with `moved`. */
export function intersectsPivotTable(model: SpreadsheetModel, path: RangePath, moved?: RangePath): boolean {
  return model.worksheet[path[0]]!.pivotTables.some((pivot) => {
    const ranges = rangesOfPivotTable(pivot);
    const isMoved = moved?.[0] === path[0] && ranges.every((range) => containsRange(rangeOf(moved), range));
    return !isMoved && ranges.some((range) => intersectRanges(range, rangeOf(path)));
  });
}

/**
 * Returns the range of a pivot table, and the cells of its filters above: a name and a value for each field, followed
 * by an empty row.
 */
function rangesOfPivotTable({ location, pageFields, pageOverThenDown }: PivotTableNode): Range[] {
  const table = fromA1Text(location?.ref ?? "");
  if (!table) return [];
  const { rowPageCount: rows = 0, colPageCount: columns = 1 } = location!;
  const filters = (rows && columns ? (pageFields?.pageField ?? []) : []).map((_, index): Range => {
    const down = pageOverThenDown ? Math.floor(index / columns) : index % rows;
    const across = pageOverThenDown ? index % columns : Math.floor(index / rows);
    const [row, col] = [table[0] - 1 - rows + down, table[1] + 3 * across];
    return [row, col, row, col + 1];
  });
  return [table, ...filters];
}

/** Refuses changes of pivot tables, whose cells only show calculated data. */
export function requireNoPivotTable(
  { model }: InstructionContext,
  path: RangePath,
  moved?: RangePath,
): Result<undefined, "in-pivot-table"> {
  return intersectsPivotTable(model, path, moved) ? refuse("in-pivot-table") : ok();
}

/** Returns the name of the table that contains a cell. */
export function tableNameAt(
  { model }: Pick<InstructionContext, "model">,
  [sheet, ...cell]: CellPath,
): string | undefined {
  const tables = tablesAndPivotTablesOf(model, sheet);
  return tables.find(({ path, table }) => table && containsRange(rangeOf(path), [...cell, ...cell]))?.table
    ?.displayName;
}

/**
 * Returns the table that a formula refers to if it only names columns: the table of its cell, or the only one in the
 * same rows that has these columns.
 */
export function tableNameFor(context: InstructionContext, path: CellPath, formula: string): string | undefined {
  const own = tableNameAt(context, path);
  if (own || !formula.includes("[")) return own;
  const [sheet, row] = path;
  const columns = extractFormulaPaths(formula.replace(/^=/, "")).flatMap((reference) =>
    reference.kind === "table" && !reference.table ? reference.columns : [],
  );
  const beside = tablesAndPivotTablesOf(context.model, sheet).flatMap(({ path: [, top, , bottom], table }) => {
    const names = table?.tableColumns?.tableColumn.map(({ name }) => name) ?? [];
    const hasColumns = columns.every((column) => names.some((name) => isSameName(name, column)));
    return table && row >= top && row <= bottom && hasColumns ? [table.displayName] : [];
  });
  return beside.length === 1 ? beside[0] : undefined;
}
