import type { Range, Span } from "@zorvy/ranges";
import { setRowsColumnsVisibility } from "@zorvy/sheet-operations";
import { commandManager } from "../editing/CommandManager.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import { type Lines, selectedLines } from "../selection/selectedLines.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";

/**
 * Hides or shows rows or columns, and selects them with the hidden ones that were shown along. Without a span, those that are
 * selected.
 */
export function setLinesVisibility(lines: Lines, hide: boolean, span?: Span): void {
  const { selection, activeCell } = selectionStore;
  const actionName = `${hide ? "Hide" : "Show"}${lines === "rows" ? "Rows" : "Columns"}`;
  const reached = commandManager.change({ actionName }, (context) =>
    setRowsColumnsVisibility(context, sheetsStore.activeSheetIndex, lines, span ?? selectedLines(lines), hide),
  );
  if (!reached?.ok) return;
  const side = lines === "rows" ? 0 : 1;
  const [first, last] = reached.payload;
  const others: Range = span ? [-1, -1, -1, -1] : selection;
  // Of the whole sheet nothing else can be selected.
  if (others[side] < 0 && !span) return;
  const range = others.with(side, first).with(side + 2, last) as unknown as Range;
  const cell = [activeCell[0], activeCell[1]].with(side, first) as [number, number];
  selectionStore.updateSelection(range, { activeCell: cell });
}
