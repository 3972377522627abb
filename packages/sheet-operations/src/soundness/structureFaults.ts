/*
 * Checks that tables and pivot tables stay apart, that each table's definition agrees with its
 * cells, and that pivot caches and the active sheet fit. `faultOfTable` runs only once no ranges
 * overlap, and it stops at the first fault. Its order matters: the number of columns is compared
 * first, so that later checks can take the column at `at` to be the cell at `left + at`.
 */
import { isSameName } from "@zorvy/formulas";
import { fromA1Text, intersectRanges, rangeOf } from "@zorvy/ranges";
import type { SpreadsheetModel, WorksheetNode } from "@zorvy/workbook";
import { type TableNode, tablesAndPivotTablesOf } from "../areas/tablesAndPivotTablesOf.ts";
import { storedTextAt } from "../values/storedTextAt.ts";

type Rule = (sheet: WorksheetNode, model: SpreadsheetModel) => string | false | undefined;

/** Rules for tables, pivot tables and the list of sheets. */
export const structureFaults: readonly Rule[] = [
  (sheet, model) => {
    const index = model.worksheet.indexOf(sheet);
    const all = tablesAndPivotTablesOf(model, index);
    const ranges = all.map(({ path }) => rangeOf(path));
    // Each range is compared only with earlier ones, so no range meets itself.
    if (ranges.some((range, at) => ranges.slice(0, at).some((other) => intersectRanges(range, other))))
      return "tables overlap";
    // Items without a `table` give `undefined`, which `find(Boolean)` passes over.
    return all.map(({ table }) => table && faultOfTable(model, index, table)).find(Boolean);
  },
  ({ pivotTables }, { workbook }) =>
    pivotTables.some(({ cacheId }) => !workbook.pivotCaches?.pivotCache.some((cache) => cache.cacheId === cacheId)) &&
    "a pivot table has no cache",
  (_, { workbook: { sheets, bookViews } }) =>
    (sheets.sheet[bookViews?.workbookView[0]?.activeTab ?? 0]?.state ?? "visible") !== "visible" &&
    "the active sheet is hidden",
];

function faultOfTable(model: SpreadsheetModel, sheet: number, table: TableNode): string | false {
  const { ref, autoFilter, tableColumns, headerRowCount = 1, totalsRowCount = 0 } = table;
  const [top, left, bottom, right] = fromA1Text(ref!)!;
  const names = tableColumns?.tableColumn.map(({ name }) => name) ?? [];
  if (names.length !== right - left + 1) return "a table has more or fewer columns than cells";
  // The difference is one less than the number of rows. A1:B2 with a header passes, as 1 is not
  // less than 1, but with a totals row as well 1 is less than 2.
  if (bottom - top < headerRowCount + totalsRowCount) return "a table has no row of data";
  if (names.some((name, at) => names.slice(0, at).some((other) => isSameName(name, other)))) {
    return "two columns of a table have one name";
  }
  // The filter covers the header and the data, but not the totals. For a table on A1:C10 with one
  // totals row, it must be A1:C9.
  if (autoFilter?.ref && `${fromA1Text(autoFilter.ref)}` !== `${[top, left, bottom - totalsRowCount, right]}`) {
    return "a table's filter has other cells than the table";
  }
  // A label must equal the text of the last row, and a function needs a formula there. The result
  // counts only if the table has a totals row.
  const hasOtherTotals = tableColumns?.tableColumn.some(({ totalsRowLabel, totalsRowFunction = "none" }, at) => {
    const text = storedTextAt(model, [sheet, bottom, left + at]);
    const hasFormula = !!model.worksheet[sheet]!.sheetData.formulaAt(bottom, left + at);
    return (totalsRowLabel && totalsRowLabel !== text) || (totalsRowFunction !== "none" && !hasFormula);
  });
  if (totalsRowCount && hasOtherTotals) return "a table's totals differ from its last cells";
  // Without a header row, the top cells hold data, so this comparison is ignored below.
  const differs = names.some((name, at) => name !== storedTextAt(model, [sheet, top, left + at]));
  return headerRowCount > 0 && differs && "a table's columns differ from its header cells";
}
