import { actionTable } from "@zorvy/editor-shared";
import {
  lastRowOrColumn,
  markWholeRowsAndColumns,
  mergeRanges,
  type Range,
  type RangePath,
  rangeOf,
  ShiftAxis,
  ShiftKind,
  spanOf,
  transformRangeForCellShift,
  withSpan,
} from "@zorvy/ranges";
import {
  deleteCells,
  deleteColumns,
  deleteRows,
  type InstructionContext,
  insertCells,
  insertColumns,
  insertRows,
  mergesSplitBy,
  unmergeCells,
} from "@zorvy/sheet-operations";
import { ok } from "@zorvy/utils";
import { confirmAction } from "../dialogs/confirmAction.ts";
import { canChangeCells, changeCells } from "../editing/changeCells.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import {
  countSelectedLines,
  countUnfilteredLines,
  type RowsOrColumns,
  selectedLines,
} from "../selection/selectedLines.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { changeLines } from "./changeLines.ts";
import { t } from "./messages.ts";

const sideOf = (lines: RowsOrColumns) => (lines === "rows" ? 0 : 1);

/**
 * Whether the selection leaves some rows or columns out. Otherwise all of them would be deleted, or moved off the
 * sheet.
 */
export function canShiftLines(lines: RowsOrColumns): boolean {
  return selectionStore.selections.every((range) => markWholeRowsAndColumns(range)[sideOf(lines)] >= 0);
}

/** Whether the sheet has enough rows or columns after the selected ones. */
export function canInsertAfter(lines: RowsOrColumns): boolean {
  const [, last] = selectedLines(lines).at(-1)!;
  return last + countSelectedLines(lines) <= lastRowOrColumn(lines === "rows" ? ShiftAxis.Y : ShiftAxis.X);
}

/** Inserts as many empty rows or columns as are selected, before or after each range, and selects the new ones. */
export function insertLines(lines: RowsOrColumns, isAfter: boolean): void {
  const insert = lines === "rows" ? insertRows : insertColumns;
  let added = 0;
  const insertions = selectedLines(lines).map((span) => {
    const count = countUnfilteredLines(lines, span);
    const at = isAfter ? span[1] + 1 : span[0];
    added += count;
    return { span, count, at, first: at + added - count };
  });
  const isDone = changeLines(lines === "rows" ? "insertRows" : "insertColumns", lines, (context, span, sheet) => {
    const { at, count } = insertions.find((insertion) => insertion.span[0] === span[0])!;
    return count ? insert(context, sheet, at, at + count - 1, isAfter ? "before" : "after") : ok();
  });
  if (!isDone) return;
  const side = sideOf(lines);
  const { ranges, active, activeCell } = selectionStore.current;
  const shiftedLine = (line: number) => {
    const { span, count, first } = insertions.findLast((insertion) => insertion.span[0] <= line)!;
    return first + Math.min(line - span[0], Math.max(count - 1, 0));
  };
  const shifted = <Place extends readonly number[]>(place: Place) =>
    place.map((line, at) => (at % 2 === side ? shiftedLine(line) : line)) as unknown as Place;
  selectionStore.updateSelections({ ranges: ranges.map(shifted), active, activeCell: shifted(activeCell) });
}

/** Deletes the selected rows or columns. The selection stays at the same address. */
export function deleteLines(lines: RowsOrColumns): void {
  const remove = lines === "rows" ? deleteRows : deleteColumns;
  changeLines(lines === "rows" ? "deleteRows" : "deleteColumns", lines, (context, span, sheet) =>
    remove(context, sheet, ...span),
  );
}

/**
 * Inserts cells at the selection, or deletes the selected cells, and shifts the cells after them. Asks for confirmation
 * first if that splits merged ranges.
 */
export function shiftCellsAtSelection(operation: "insert" | "delete", axis: ShiftAxis): void {
  const sheet = sheetsStore.activeSheetIndex;
  // Starts with the last ones, so that the positions of the others stay valid.
  const paths = mergeRanges(selectionStore.selections)
    .map((range): RangePath => [sheet, ...range])
    .sort((a, b) => spanOf(b, axis)[0] - spanOf(a, axis)[0]);
  const torn = new Set(paths.flatMap((path) => mergesSplitBy(sheetsStore.worksheet!, operation, path, axis)));
  const moving = paths.map((path) => withSpan(path, axis, [spanOf(path, axis)[0], lastRowOrColumn(axis)]));
  const shift = (context: InstructionContext) => {
    unmergeCells(
      context,
      [...torn].map((merge) => [sheet, ...merge.range]),
    );
    for (const path of paths) {
      const answer =
        operation === "insert" ? insertCells(context, path, axis, "after") : deleteCells(context, path, axis);
      if (!answer.ok) return answer;
    }
    return ok();
  };
  const run = () => {
    const isDone = changeCells(`${operation}Cells`, moving, shift);
    if (isDone && operation === "insert" && paths.length > 1) selectInserted(paths, axis);
  };
  if (!torn.size) run();
  else if (canChangeCells(moving, shift))
    void confirmAction({
      title: t(`title_${operation}`),
      submitText: t(operation),
      cancelText: t("cancel"),
      testId: "insert-cells-unmerge-modal",
      children: t("unmerge_message"),
      onSubmit() {
        actionTable.count("ConfirmUnmergeInsert", "Popup");
        run();
      },
      onCancel: () => actionTable.count("CancelUnmergeInsert", "Popup"),
    });
}

/** Selects the inserted cells. Each range has been shifted by the insertions before it. */
function selectInserted(paths: readonly RangePath[], md: ShiftAxis): void {
  const { ranges, active, activeCell } = selectionStore.current;
  const shifted = (range: Range): Range => {
    const selected: RangePath = [paths[0]![0], ...range];
    const before = paths.filter((path) => spanOf(path, md)[1] < spanOf(selected, md)[0]);
    const place = (at: RangePath, path: RangePath) =>
      transformRangeForCellShift(at, { t: ShiftKind.Insertion, path, md }) ?? at;
    return rangeOf(before.reduce(place, selected));
  };
  const [row, column] = shifted([...activeCell, ...activeCell]);
  selectionStore.updateSelections({ ranges: ranges.map(shifted), active, activeCell: [row, column] });
}
