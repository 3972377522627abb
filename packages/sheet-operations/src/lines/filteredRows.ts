import { containsRange, fromA1Text, limitRangeToGrid, type Range } from "@zorvy/ranges";
import type { PartNode, WorksheetNode } from "@zorvy/workbook";
import { extendRuns, type Run, runsWithout } from "./runs.ts";

/**
 * Returns the rows of each filter with a condition, including filters of tables, in order. Filters within the `moving`
 * cells are left out, because they move, too.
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

/** Returns the filtered-out rows in a span. Rows that the user has hidden aren't included. */
export function filteredRows(worksheet: WorksheetNode, [first, last]: Run, moving?: Range): Run[] {
  const runs: Run[] = [];
  for (const [top, bottom] of rowsUnderFilters(worksheet, moving)) {
    worksheet.sheetData.walkRows(Math.max(top, first), Math.min(bottom, last), (row, { hidden, isHiddenByUser }) => {
      if (hidden && !isHiddenByUser) extendRuns(runs, row);
    });
  }
  return runs;
}

/** Returns the rows in a span that aren't filtered out, which are those that a change of a selection applies to. */
export function unfilteredRows(worksheet: WorksheetNode, rows: Run, moving?: Range): Run[] {
  return runsWithout(rows, filteredRows(worksheet, rows, moving));
}

/** Returns the columns of a filter that have a condition. */
export function conditionsOf(filter: PartNode<"s:CT_AutoFilter"> | undefined): PartNode<"s:CT_FilterColumn">[] {
  return filter?.filterColumn.filter(hasCondition) ?? [];
}

/** A column without a condition may only store that its button is hidden. */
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
