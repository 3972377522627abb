import { columnName, limitRangeToGrid, type Span, spanLength } from "@zorvy/ranges";
import { unfilteredRows } from "@zorvy/sheet-operations";
import { sum } from "@zorvy/utils";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { selectionStore } from "./SelectionStore.ts";

export type Lines = "rows" | "columns";

/**
 * The rows or columns of which cells are selected, from the first on. Neighbours that were selected one by one stay
 * apart.
 */
export function selectedLines(lines: Lines): readonly Span[] {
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

/** So many of the selected rows or columns are meant: not the rows that a filter hides among them. */
export function countSelected(lines: Lines): number {
  return sum(selectedLines(lines).map((span) => countMeant(lines, span)));
}

export function countMeant(lines: Lines, span: Span): number {
  const { worksheet } = sheetsStore;
  return lines === "rows" && worksheet ? sum(unfilteredRows(worksheet, span).map(spanLength)) : spanLength(span);
}

/** As their headers name them: "5", or "B–D, F". */
export function selectedLinesText(lines: Lines): string {
  const nameOf = (line: number) => (lines === "rows" ? `${line + 1}` : columnName(line));
  return selectedLines(lines)
    .map((span) => [...new Set(span.map(nameOf))].join("–"))
    .join(", ");
}
