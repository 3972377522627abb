/*
 * Inserts or deletes a block of cells and moves those behind it. All checks come before the first
 * change; then formulas, row attributes, merged ranges and columns are adjusted, and only after
 * that the cells themselves move. The result starts with the reverse shift, which carries the
 * removed cells, columns and merged ranges that it needs, followed by steps for what it can't
 * restore.
 */
import {
  type CellShift,
  cellText,
  fromA1Text,
  intersectRanges,
  isWholeColumns,
  isWholeRows,
  lastRowOrColumn,
  limitRangeToGrid,
  markWholeRowsAndColumns,
  type RangePath,
  rangeOf,
  reverseShift,
  ShiftAxis,
  spanLength,
  spanOf,
  withSpan,
} from "@zorvy/ranges";
import { type Cells, InvalidValueError, type WorkbookDraft, type WritableCells } from "@zorvy/workbook";
import { adjustFormulasForShift } from "../formulas/adjustFormulasForShift.ts";
import { assertRange, copyInstructionCells } from "../instruction/copyInstructionCells.ts";
import type { EditInstruction, ShiftCells } from "../instruction/EditInstruction.ts";
import { SheetOp } from "../instruction/SheetOp.ts";
import { shiftColumns } from "./columns.ts";
import { shiftMerges } from "./merges.ts";
import { clearRowProperties } from "./rows.ts";

export function runShiftCells(
  draft: WorkbookDraft,
  instruction: ShiftCells<typeof SheetOp.InsertCells> | ShiftCells<typeof SheetOp.DeleteCells>,
): EditInstruction[] {
  const { t, path, md, options = {} } = instruction;
  const [sheet] = path;
  const failed = t === SheetOp.InsertCells ? "Failed to add cells" : "Failed to delete cells";
  const given = t === SheetOp.InsertCells && instruction.rows ? copyInstructionCells(instruction.rows) : undefined;
  assertRange(draft.model, path, failed, given);
  // Whole rows fill the sheet from left to right, so they can't shift sideways, and whole columns
  // can't shift vertically. Any other value of `md` is refused too.
  const hasEnd =
    md === ShiftAxis.X ? !isWholeRows(rangeOf(path)) : md === ShiftAxis.Y && !isWholeColumns(rangeOf(path));
  if (!hasEnd) throw new InvalidValueError(failed, { additional: { path, md } });
  if (movesCellsOffSheet(draft.cells(sheet)!, instruction))
    throw new InvalidValueError(`${failed}: there is no room`, { additional: { path } });

  const movesRows = md === ShiftAxis.Y && shiftsWholeRowsOrColumns(instruction);
  const movesColumns = md === ShiftAxis.X && shiftsWholeRowsOrColumns(instruction);
  const range = movesRows ? markWholeRowsAndColumns(rangeOf(path)) : limitRangeToGrid(rangeOf(path));
  const restoreFormulas = adjustFormulasForShift(draft, instruction);
  // Inserting whole rows pushes the last rows off the sheet. Their attributes are cleared first,
  // which records them for the undo, because the reverse shift can't bring them back.
  const restoreRows = t === SheetOp.InsertCells && movesRows ? clearRowProperties(draft, pushedOff(instruction)) : [];
  const mergedUpdated = shiftMerges(draft, instruction, options.mergedUpdated);
  const cols = movesColumns ? shiftColumns(draft, instruction, instruction.cols) : [];
  const cells = draft.cells(sheet)!;
  // Must be copied before the store shifts, when other cells take their place. They become the
  // content of the reverse insertion.
  const removed = t === SheetOp.DeleteCells && cells.slice(range);
  shiftStore(cells, instruction);
  // The new cells fill the gap, so it has to be opened first.
  if (given) cells.merge(given.slice(range));
  // Comes after the merge, so that arrays among the inserted cells are linked to their new
  // positions as well.
  nameSpillRoots(cells);

  const skipFormulasTransform = !!(options.skipFormulasTransform || options.rowsColumnsMoveData);
  const reverse = {
    ...reverseShift(instruction),
    ...(removed && { rows: removed }),
    ...(cols.length > 0 && { cols }),
    options: { mergedUpdated, skipFormulasTransform },
  };
  // The reverse shift has to run first, because the steps for the cleared rows refer to positions
  // from before the insertion.
  return [reverse, ...restoreRows, ...restoreFormulas];
}

/** Whether an insertion would move cells beyond the edge of the sheet. It is refused then. */
export function movesCellsOffSheet(cells: Cells, shift: CellShift): boolean {
  // A deletion moves cells towards the start and an empty store has nothing to lose, so both pass.
  if (shift.t !== SheetOp.InsertCells || !cells.usedArea) return false;
  const range = rangeOf(pushedOff(shift));
  // The used area can overlap the range although no cell lies in it. The first test is a quick
  // exit, and the slice then looks for actual cells.
  return !!intersectRanges(range, cells.usedArea) && !!cells.slice(range).usedArea;
}

/** Whether a shift affects whole rows or whole columns. */
export function shiftsWholeRowsOrColumns({ path, md }: CellShift): boolean {
  // Marking the range first lets one that spans the full width or height count as whole rows or
  // columns, even if it is written with explicit limits.
  return (md === ShiftAxis.Y ? isWholeRows : isWholeColumns)(markWholeRowsAndColumns(rangeOf(path)));
}

/** Moves the cells of a store, but doesn't adjust references to them. */
export function shiftStore(cells: WritableCells, { t, path, md }: CellShift): void {
  const range = md === ShiftAxis.Y ? markWholeRowsAndColumns(rangeOf(path)) : rangeOf(path);
  if (t === SheetOp.InsertCells) cells.insert(range, md === ShiftAxis.Y ? "down" : "right");
  else cells.remove(range, md === ShiftAxis.Y ? "up" : "left");
}

/** Updates the link from the cells of an array to its first cell, which may have moved. */
function nameSpillRoots(cells: WritableCells): void {
  cells.walkArrayFormulas((row, col, { ref = "" }) => {
    const range = fromA1Text(ref);
    const spillRoot = cellText(row, col);
    if (!range) return;
    cells.walk(range, (row, col) => {
      const cell = cells.cell(row, col)!;
      // Cells without a link stay without one, and correct links aren't written again. If an array
      // in B2:B4 moves down by 2, its other cells still name B2 and are changed to B4.
      if (cell.spillRoot && cell.spillRoot !== spillRoot) cells.setCell(row, col, { ...cell, spillRoot });
    });
  });
}

/**
 * Returns the last rows or columns of the sheet, as many as the shift inserts, with the other axis
 * unchanged. If the last row were 99, inserting rows 5 to 7 would push off 97 to 99.
 */
function pushedOff({ path, md }: CellShift): RangePath {
  return withSpan(path, md, [lastRowOrColumn(md) - spanLength(spanOf(path, md)) + 1, lastRowOrColumn(md)]);
}
