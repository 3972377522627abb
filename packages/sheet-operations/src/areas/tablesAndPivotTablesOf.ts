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

/** The rows of a table between its header and its totals. */
export function bodyOfTable({ ref = "", headerRowCount = 1, totalsRowCount = 0 }: TableNode): Range {
  const [top, left, bottom, right] = limitRangeToGrid(fromA1Text(ref)!);
  return [top + headerRowCount, left, bottom - totalsRowCount, right];
}

/** Whether a range has cells of one of these. */
export function meetsTable({ model }: InstructionContext, path: RangePath): boolean {
  return tablesAndPivotTablesOf(model, path[0]).some((table) => intersectRanges(rangeOf(table.path), rangeOf(path)));
}

/** Whether a range has cells of a pivot table, other than those that are moved as a whole with `moved`. */
export function meetsPivotTable(model: SpreadsheetModel, path: RangePath, moved?: RangePath): boolean {
  return model.worksheet[path[0]]!.pivotTables.some((pivot) => {
    const ranges = rangesOfPivotTable(pivot);
    const isMoved = moved?.[0] === path[0] && ranges.every((range) => containsRange(rangeOf(moved), range));
    return !isMoved && ranges.some((range) => intersectRanges(range, rangeOf(path)));
  });
}

/**
 * The table itself, and the cells above it that filter it: a name and a value for each field, with an empty line below.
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

/** Refuses to write into pivot tables: they only show what they were made of. */
export function requireNoPivotTable(
  { model }: InstructionContext,
  path: RangePath,
  moved?: RangePath,
): Result<undefined, "in-pivot-table"> {
  return meetsPivotTable(model, path, moved) ? refuse("in-pivot-table") : ok();
}

/** The name of the table that a cell lies in. */
export function tableNameAt(
  { model }: Pick<InstructionContext, "model">,
  [sheet, ...cell]: CellPath,
): string | undefined {
  const tables = tablesAndPivotTablesOf(model, sheet);
  return tables.find(({ path, table }) => table && containsRange(rangeOf(path), [...cell, ...cell]))?.table
    ?.displayName;
}

/**
 * The name of the table that a formula means where it names only columns: that of its cell, or the one beside that
 * which has them.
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
