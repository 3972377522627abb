import { containsRange, fromA1Text, limitRangeToGrid, type Range } from "@zorvy/ranges";
import type { PartNode, WorksheetNode } from "@zorvy/workbook";
import { extendRuns, type Run, runsWithout } from "./runs.ts";

/**
 * The rows under each filter with a condition, the sheet's and those of tables, in their order. Filters that lie within
 * the `moving` cells go elsewhere.
 */
export function rowsUnderFilters(worksheet: WorksheetNode, moving?: Range): Run[] {
  const filters = [worksheet.autoFilter, ...worksheet.tableParts.tablePart.map(({ table }) => table?.autoFilter)];
  const bodies = filters.flatMap((filter): Run[] => {
    const range = conditionsOf(filter).length ? fromA1Text(filter?.ref ?? "") : undefined;
    if (!range || (moving && containsRange(moving, range))) return [];
    return [[limitRangeToGrid(range)[0] + 1, limitRangeToGrid(range)[2]]];
  });
  return bodies.sort((a, b) => a[0] - b[0]);
}

/** The rows among these that a filter hides. Those that the user has hidden belong to the visible ones. */
export function filteredRows(worksheet: WorksheetNode, [first, last]: Run, moving?: Range): Run[] {
  const runs: Run[] = [];
  for (const [top, bottom] of rowsUnderFilters(worksheet, moving)) {
    worksheet.sheetData.walkRows(Math.max(top, first), Math.min(bottom, last), (row, { hidden, isHiddenByUser }) => {
      if (hidden && !isHiddenByUser) extendRuns(runs, row);
    });
  }
  return runs;
}

/** The rows among these that no filter hides: what a change of a selection reaches. */
export function unfilteredRows(worksheet: WorksheetNode, rows: Run, moving?: Range): Run[] {
  return runsWithout(rows, filteredRows(worksheet, rows, moving));
}

/** The columns of a filter that ask for something. */
export function conditionsOf(filter: PartNode<"s:CT_AutoFilter"> | undefined): PartNode<"s:CT_FilterColumn">[] {
  return filter?.filterColumn.filter(hasCondition) ?? [];
}

/** A column may be there only to hide its button. */
export function hasCondition(column: PartNode<"s:CT_FilterColumn">): boolean {
  const { filters, customFilters, dynamicFilter, top10, colorFilter, iconFilter, extLst, unsupported_ } = column;
  return !!(
    filters ??
    customFilters ??
    dynamicFilter ??
    top10 ??
    colorFilter ??
    iconFilter ??
    extLst ??
    unsupported_?.children_?.length
  );
}
