import { containsRange, fromA1Text, limitRangeToGrid, type Range } from "@zorvy/ranges";
import type { PartNode, RowProperties, WorksheetNode } from "@zorvy/workbook";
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

/**
 * Returns the hidden rows in a span of a filtered list, whoever has hidden them. Commands that change or copy contents
 * leave them out.
 */
export function filteredRows(worksheet: WorksheetNode, span: Run, moving?: Range): Run[] {
  return hiddenUnderFilters(worksheet, span, moving, () => true);
}

/**
 * Returns the rows in a span that a filter hides. Formatting leaves only these out, and also applies to rows that the
 * user has hidden.
 */
export function rowsHiddenByFilter(worksheet: WorksheetNode, span: Run): Run[] {
  return hiddenUnderFilters(worksheet, span, undefined, ({ isHiddenByUser }) => !isHiddenByUser);
}

function hiddenUnderFilters(
  worksheet: WorksheetNode,
  [first, last]: Run,
  moving: Range | undefined,
  isIncluded: (row: RowProperties) => boolean,
): Run[] {
  const runs: Run[] = [];
  for (const [top, bottom] of rowsUnderFilters(worksheet, moving)) {
    worksheet.sheetData.walkRows(Math.max(top, first), Math.min(bottom, last), (row, properties) => {
      if (properties.hidden && isIncluded(properties)) extendRuns(runs, row);
    });
  }
  return runs;
}

/** Returns the rows in a span without the hidden ones of filtered lists. */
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
