import { lastLine, limitRangeToGrid, openRange, type Range, ShiftAxis } from "@zorvy/ranges";
import {
  deleteCells,
  deleteColumns,
  deleteRows,
  insertCells,
  insertColumns,
  insertRows,
  mergesTornBy,
  unmergeCells,
} from "@zorvy/sheet-operations";
import { askToGoOn } from "../dialogs/askToGoOn.ts";
import { changeCells } from "../editing/changeCells.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import { selectedLines } from "../selection/selectedLines.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { t } from "./messages.ts";

type Axis = "rows" | "columns";

const sideOf = (axis: Axis) => (axis === "rows" ? 0 : 1);

/** The rows or columns that the active range spans, as a whole. */
function linesOf(axis: Axis): Range {
  const [top, left, bottom, right] = limitRangeToGrid(selectionStore.selection);
  return axis === "rows" ? [top, -1, bottom, -1] : [-1, left, -1, right];
}

/** Whether the selection doesn't span all lines: then there would be none to go on with. */
export function canShift(axis: Axis): boolean {
  return openRange(selectionStore.selection)[sideOf(axis)]! >= 0;
}

/** Whether the sheet has room for as many lines behind the selected ones. */
export function canInsertAfter(axis: Axis): boolean {
  const [first, last] = selectedLines(axis);
  return last + (last - first + 1) <= lastLine(axis === "rows" ? ShiftAxis.Y : ShiftAxis.X);
}

/** Inserts as many blank rows or columns as are selected, before or after them, and selects the new ones. */
export function insertLines(axis: Axis, isAfter: boolean): void {
  const side = sideOf(axis);
  const selected = linesOf(axis);
  const count = selected[side + 2]! - selected[side]! + 1;
  const shift = isAfter ? count : 0;
  const [first, last] = [selected[side]! + shift, selected[side + 2]! + shift];
  const { activeCell } = selectionStore.current;
  const sheet = sheetsStore.activeSheetIndex;
  const path = [sheet, ...selected.with(side, first).with(side + 2, last)] as unknown as readonly [number, ...Range];
  const isDone = changeCells(axis === "rows" ? "insertRows" : "insertColumns", [path], (context) =>
    (axis === "rows" ? insertRows : insertColumns)(context, sheet, first, last, isAfter ? "before" : "after"),
  );
  if (!isDone || !isAfter) return;
  const next = selectionStore.selection.map((line, at) => (at % 2 === side ? line + shift : line));
  selectionStore.updateSelection(next as unknown as Range, {
    activeCell: activeCell.with(side, activeCell[side] + shift) as unknown as readonly [number, number],
  });
}

/** Deletes the rows or columns that are selected. What follows them takes their place and is selected. */
export function deleteLines(axis: Axis): void {
  const side = sideOf(axis);
  const lines = linesOf(axis);
  const sheet = sheetsStore.activeSheetIndex;
  changeCells(axis === "rows" ? "deleteRows" : "deleteColumns", [[sheet, ...lines]], (context) =>
    (axis === "rows" ? deleteRows : deleteColumns)(context, sheet, lines[side]!, lines[side + 2]!),
  );
}

/**
 * Makes room for cells in the selection, or takes its cells away, after a question where that takes merged cells apart. The cells
 * behind them move.
 */
export function shiftSelection(operation: "insert" | "delete", axis: ShiftAxis): void {
  const range = limitRangeToGrid(selectionStore.selection);
  const sheet = sheetsStore.activeSheetIndex;
  const moving = range.with(axis === ShiftAxis.Y ? 2 : 3, lastLine(axis)) as unknown as Range;
  const torn = mergesTornBy(sheetsStore.worksheet!, operation, [sheet, ...range], axis);
  const run = () =>
    void changeCells(`${operation}Cells`, [[sheet, ...moving]], (context) => {
      unmergeCells(
        context,
        torn.map((merge) => [sheet, ...merge.range]),
      );
      const path = [sheet, ...range] as const;
      return operation === "insert" ? insertCells(context, path, axis, "after") : deleteCells(context, path, axis);
    });
  if (!torn.length) run();
  else
    void askToGoOn({
      title: t(`title_${operation}`),
      submitText: t(operation),
      cancelText: t("cancel"),
      testId: "insert-cells-unmerge-modal",
      children: t("unmerge_message"),
      onSubmit: run,
    });
}
