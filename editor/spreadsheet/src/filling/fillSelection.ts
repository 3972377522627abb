import { limitRangeToGrid, type Range, type RangePath, subtractRanges } from "@zorvy/ranges";
import {
  buildClipboardRange,
  expandRangeOverMergedCells,
  mergeIndexOf,
  pasteSpecial,
  requireUnlocked,
} from "@zorvy/sheet-operations";
import { clamp, ok } from "@zorvy/utils";
import { formulaBarStore } from "../cellEditor/FormulaBarStore.ts";
import { commandManager } from "../editing/CommandManager.ts";
import { changeCells } from "../editing/changeCells.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import { selectedPaths } from "../selection/selectedPaths.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";

/**
 * Copies the first row of each selected range down, or its first column to the right. A single row, column or merged
 * cell is filled from the one before it.
 */
export function fillFromFirstLine(direction: "down" | "right"): void {
  const sheet = sheetsStore.activeSheetIndex;
  const fills = selectionStore.selections.flatMap((range) => fillOf(usedPartOf(range), direction === "down" ? 0 : 1));
  if (!fills.length) return;
  const targets = fills.map(({ target }): RangePath => [sheet, ...target]);
  changeCells(direction === "down" ? "FillDown" : "FillRight", targets, (context) => {
    for (const { source, target } of fills) {
      const filled = buildClipboardRange(context, [sheet, ...source], [sheet, ...target], { drag: true });
      if (!filled.ok) return filled;
    }
    return ok();
  });
}

function fillOf(range: Range, side: 0 | 1): { source: Range; target: Range }[] {
  const [first, last] = [range[side], range[side + 2]!];
  const withLines = (start: number, end: number) => range.with(side, start).with(side + 2, end) as unknown as Range;
  const merges = mergeIndexOf(sheetsStore.worksheet!);
  // Adjacent merged cells are filled like a single row or column.
  const lineAt = (at: number) => {
    const line = withLines(at, at);
    const grown = expandRangeOverMergedCells(line, merges, side ? [0, 1, 0, 1] : [1, 0, 1, 0]);
    const merged = merges.search(grown).map((merge) => merge.range);
    return subtractRanges([grown], merged).length ? line : grown;
  };
  const line = lineAt(first);
  if (line[side + 2]! < last) return [{ source: line, target: withLines(line[side + 2]! + 1, last) }];
  return first ? [{ source: lineAt(first - 1), target: range }] : [];
}

/** Limits whole rows and columns to the used range. */
function usedPartOf(range: Range): Range {
  const [top, left, bottom, right] = limitRangeToGrid(range);
  const [, , lastRow, lastColumn] = sheetsStore.worksheet?.sheetData.usedArea ?? [0, 0, 0, 0];
  return [
    top,
    left,
    range[0] < 0 ? clamp(lastRow, top, bottom) : bottom,
    range[1] < 0 ? clamp(lastColumn, left, right) : right,
  ];
}

/** Completes the edit, and copies the text to all selected cells. Their formatting stays. */
export function fillWithEditedText(): void {
  const { isTextChanged: appendUndoToPreviousCommand, currentCell } = formulaBarStore;
  const [sheet, row, col] = currentCell;
  if (!formulaBarStore.completeEdit() || selectionStore.isOneCellSelected) return;
  commandManager.change({ actionName: "FillSelection", appendUndoToPreviousCommand }, (context) => {
    const paths = selectedPaths();
    const allowed = requireUnlocked(context, paths);
    if (!allowed.ok) return allowed;
    for (const path of paths) {
      const filled = pasteSpecial(context, [sheet, row, col, row, col], path, "formulas");
      if (!filled.ok) return filled;
    }
    return ok();
  });
}
