import { type Range, type Span, WHOLE_SHEET } from "@zorvy/ranges";
import { setRowsColumnsVisibility } from "@zorvy/sheet-operations";
import { ok } from "@zorvy/utils";
import { commandManager } from "../editing/CommandManager.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import { type RowsOrColumns, selectedLines } from "../selection/selectedLines.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";

/**
 * Hides or shows rows or columns, by default the selected ones, and selects them together with the hidden ones that
 * were shown. Keeps the selection if there is nothing to hide or show.
 */
export function setLinesVisibility(lines: RowsOrColumns, hide: boolean, span?: Span): void {
  const { ranges, active, activeCell } = selectionStore.current;
  const actionName = `${hide ? "Hide" : "Show"}${lines === "rows" ? "Rows" : "Columns"}`;
  const reached: Span[] = [];
  let hasChanged = false;
  const answer = commandManager.change({ actionName }, (context) => {
    for (const chosen of span ? [span] : selectedLines(lines)) {
      const result = setRowsColumnsVisibility(context, sheetsStore.activeSheetIndex, lines, chosen, hide);
      if (!result.ok) return result;
      reached.push(result.payload);
    }
    hasChanged = context.steps.length > 0;
    return ok();
  });
  const side = lines === "rows" ? 0 : 1;
  // If whole rows or columns are selected in the other direction, the selection can't be limited to those that were
  // shown.
  if (!answer?.ok || !hasChanged || (!span && ranges.some((range) => range[side] < 0))) return;
  const reachedFrom = (line: number) => reached.find(([first, last]) => first <= line && line <= last)!;
  const next = span
    ? [withLines(WHOLE_SHEET, side, reached[0]!)]
    : ranges.map((range) => selectionStore.includeMergedCells(withLines(range, side, reachedFrom(range[side]))));
  const current = span ? 0 : active;
  const cell = [activeCell[0], activeCell[1]].with(side, next[current]![side]) as [number, number];
  selectionStore.updateSelections({ ranges: next, active: current, activeCell: cell, wasJustHidden: hide });
}

function withLines(range: Range, side: 0 | 1, [first, last]: Span): Range {
  return range.with(side, first).with(side + 2, last) as unknown as Range;
}
