import type { ColumnNode, WorksheetNode } from "@zorvy/workbook";
import type { Run } from "./runs.ts";

/** Columns that share a record, or have none. */
export interface ColumnRun {
  readonly first: number;
  readonly last: number;
  readonly column: ColumnNode | undefined;
}

/** All columns from the first to the last, in order. */
export function columnRuns({ cols }: WorksheetNode, [first, last]: Run): ColumnRun[] {
  const runs: ColumnRun[] = [];
  let next = first;
  const reach = (end: number, column?: ColumnNode) => {
    if (end < next || next > last) return;
    runs.push({ first: next, last: Math.min(end, last), column });
    next = end + 1;
  };
  for (const column of cols.col) {
    reach((column.min ?? 0) - 2);
    reach((column.max ?? 0) - 1, column);
  }
  reach(last);
  return runs;
}

/** The width of a column that has none of its own, in digits of the default font as all widths are. */
export function defaultColumnWidth({ sheetFormatPr }: WorksheetNode): number {
  // So many digits of 7 pixels with their margins, rounded up to 8 pixels and then down to a 256th of a digit.
  const pixels = Math.ceil(((sheetFormatPr?.baseColWidth ?? 8) * 7 + 5) / 8) * 8;
  return sheetFormatPr?.defaultColWidth ?? Math.trunc((pixels / 7) * 256) / 256;
}
