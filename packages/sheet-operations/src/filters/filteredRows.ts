import { fromA1Text, limitRangeToGrid } from "@zorvy/ranges";
import type { WorksheetNode } from "@zorvy/workbook";
import { extendRuns, type Run, runsWithout } from "../sizes/lines.ts";

/** Those of some rows that are hidden under a filter with a condition, the sheet's or a table's. */
export function filteredRows(worksheet: WorksheetNode, [first, last]: Run): Run[] {
  const filters = [worksheet.autoFilter, ...worksheet.tableParts.tablePart.map(({ table }) => table?.autoFilter)];
  const bodies = filters.flatMap((filter): Run[] => {
    const range = filter?.filterColumn.length ? fromA1Text(filter.ref ?? "") : undefined;
    return range ? [[limitRangeToGrid(range)[0] + 1, limitRangeToGrid(range)[2]]] : [];
  });
  const runs: Run[] = [];
  for (const [top, bottom] of bodies.sort((a, b) => a[0] - b[0])) {
    worksheet.sheetData.walkRows(Math.max(top, first), Math.min(bottom, last), (row, { hidden }) => {
      if (hidden) extendRuns(runs, row);
    });
  }
  return runs;
}

/** The others of these rows: what a change of a selection reaches. */
export function unfilteredRows(worksheet: WorksheetNode, rows: Run): Run[] {
  return runsWithout(rows, filteredRows(worksheet, rows));
}
