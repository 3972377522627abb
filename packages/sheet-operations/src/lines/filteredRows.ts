import { containsRange, fromA1Text, limitRangeToGrid, type Range, type Span } from "@zorvy/ranges";
import type { PartNode, RowProperties, WorksheetNode } from "@zorvy/workbook";
import { appendSpan, subtractSpans } from "./spans.ts";

/**
 * Returns the rows of each filter with a condition, including filters of tables, in order. Filters within the `moving`
 * cells are left out, because they move, too.
 */
export function rowsUnderFilters(worksheet: WorksheetNode, moving?: Range): Span[] {
  const filters = [worksheet.autoFilter, ...worksheet.tableParts.tablePart.map(({ table }) => table?.autoFilter)];
  const bodies = filters.flatMap((filter): Span[] => {
    const range = filterConditionsOf(filter).length ? fromA1Text(filter?.ref ?? "") : undefined;
    if (!range || (moving && containsRange(moving, range))) return [];
    return [[limitRangeToGrid(range)[0] + 1, limitRangeToGrid(range)[2]]];
  });
  return bodies.sort((a, b) => a[0] - b[0]);
}

/**
 * Returns the rows of filtered lists within a span that are hidden, by the filter or by the user. Commands that change
 * or copy contents leave them out.
 */
export function filteredRows(worksheet: WorksheetNode, span: Span, moving?: Range): Span[] {
  return hiddenUnderFilters(worksheet, span, moving, () => true);
}

/** Returns the filtered-out rows within a span, without those that the user has hidden. */
export function rowsHiddenByFilter(worksheet: WorksheetNode, span: Span): Span[] {
  return hiddenUnderFilters(worksheet, span, undefined, ({ isHiddenByUser }) => !isHiddenByUser);
}

function hiddenUnderFilters(
  worksheet: WorksheetNode,
  [first, last]: Span,
  moving: Range | undefined,
  isIncluded: (row: RowProperties) => boolean,
): Span[] {
  const spans: Span[] = [];
  for (const [top, bottom] of rowsUnderFilters(worksheet, moving)) {
    worksheet.sheetData.walkRows(Math.max(top, first), Math.min(bottom, last), (row, properties) => {
      if (properties.hidden && isIncluded(properties)) appendSpan(spans, row);
    });
  }
  return spans;
}

/** Returns the rows in a span whose contents commands change or copy: all except the hidden ones of filtered lists. */
export function unfilteredRows(worksheet: WorksheetNode, rows: Span, moving?: Range): Span[] {
  return subtractSpans(rows, filteredRows(worksheet, rows, moving));
}

/** Returns the rows in a span that formatting applies to: all except the filtered-out ones. */
export function formattableRows(worksheet: WorksheetNode, rows: Span): Span[] {
  return subtractSpans(rows, rowsHiddenByFilter(worksheet, rows));
}

/** Returns the columns of a filter that have a condition. */
export function filterConditionsOf(filter: PartNode<"s:CT_AutoFilter"> | undefined): PartNode<"s:CT_FilterColumn">[] {
  return filter?.filterColumn.filter(hasFilterCondition) ?? [];
}

/** A column without a condition may only store that its button is hidden. */
export function hasFilterCondition(column: PartNode<"s:CT_FilterColumn">): boolean {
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
