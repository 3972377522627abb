import { columnName, limitRangeToGrid, type Span } from "@zorvy/ranges";
import { selectionStore } from "./SelectionStore.ts";

export type Lines = "rows" | "columns";

/** The first and the last row or column of the active range. */
export function selectedLines(lines: Lines): Span {
  const [top, left, bottom, right] = limitRangeToGrid(selectionStore.selection);
  return lines === "rows" ? [top, bottom] : [left, right];
}

export function countSelected(lines: Lines): number {
  const [first, last] = selectedLines(lines);
  return last - first + 1;
}

/** As their headers name them: "5", or "B–D". */
export function selectedLinesText(lines: Lines): string {
  const names = selectedLines(lines).map((line) => (lines === "rows" ? `${line + 1}` : columnName(line)));
  return [...new Set(names)].join("–");
}
