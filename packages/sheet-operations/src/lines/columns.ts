import type { Span } from "@zorvy/ranges";
import type { ColumnNode, WorksheetNode } from "@zorvy/workbook";

/** Consecutive columns with the same properties, or without any. */
export interface ColumnSpan {
  readonly first: number;
  readonly last: number;
  readonly column: ColumnNode | undefined;
}

/** Returns all columns of a span, in order. */
export function columnSpans({ cols }: WorksheetNode, [first, last]: Span): ColumnSpan[] {
  const spans: ColumnSpan[] = [];
  let next = first;
  const reach = (end: number, column?: ColumnNode) => {
    if (end < next || next > last) return;
    spans.push({ first: next, last: Math.min(end, last), column });
    next = end + 1;
  };
  for (const column of cols.col) {
    reach((column.min ?? 0) - 2);
    reach((column.max ?? 0) - 1, column);
  }
  reach(last);
  return spans;
}

/** Returns the width of columns without their own width, in digits of the default font like all widths. */
export function defaultColumnWidth({ sheetFormatPr }: WorksheetNode): number {
  // The width of 8 digits with their margins, rounded up to 8 pixels and then down to 1/256 digit. A digit has 7 pixels
  // here.
  const pixels = Math.ceil(((sheetFormatPr?.baseColWidth ?? 8) * 7 + 5) / 8) * 8;
  return sheetFormatPr?.defaultColWidth ?? Math.trunc((pixels / 7) * 256) / 256;
}
