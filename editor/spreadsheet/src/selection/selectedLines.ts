import { columnName, limitRangeToGrid, type Span, spanLength } from "@zorvy/ranges";
import { unfilteredRows } from "@zorvy/sheet-operations";
import { sum } from "@zorvy/utils";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { selectionStore } from "./SelectionStore.ts";

export type RowsOrColumns = "rows" | "columns";

/**
 * Returns the rows or columns that contain selected cells, in ascending order. Adjacent spans that were selected
 * separately stay separate.
 */
export function selectedLines(lines: RowsOrColumns): readonly Span[] {
  const spans = selectionStore.selections.map((range): Span => {
    const [top, left, bottom, right] = limitRangeToGrid(range);
    return lines === "rows" ? [top, bottom] : [left, right];
  });
  const apart: Span[] = [];
  for (const [first, last] of spans.sort((a, b) => a[0] - b[0])) {
    const before = apart.at(-1);
    if (before && first <= before[1]) apart[apart.length - 1] = [before[0], Math.max(before[1], last)];
    else apart.push([first, last]);
  }
  return apart;
}

/** Returns the number of selected rows or columns, without filtered-out rows. */
export function countSelectedLines(lines: RowsOrColumns): number {
  return sum(selectedLines(lines).map((span) => countUnfilteredLines(lines, span)));
}

export function countUnfilteredLines(lines: RowsOrColumns, span: Span): number {
  const { worksheet } = sheetsStore;
  return lines === "rows" && worksheet ? sum(unfilteredRows(worksheet, span).map(spanLength)) : spanLength(span);
}

/** Formats the selected rows or columns like their headers: "5", or "B–D, F". */
export function selectedLinesText(lines: RowsOrColumns): string {
  const nameOf = (line: number) => (lines === "rows" ? `${line + 1}` : columnName(line));
  return selectedLines(lines)
    .map((span) => [...new Set(span.map(nameOf))].join("–"))
    .join(", ");
}
