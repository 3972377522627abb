/*
 * Writes given cells to a range of a sheet and returns the instructions that undo it. After the
 * checks, the steps for row properties, shared formulas and cut formulas run before the new cells
 * go in, because they depend on the old state. One of two writers then stores the content: one
 * replaces the whole range, the other touches just the listed cells. Merges and hidden state
 * follow, and the results are joined into one rollback.
 */
import { limitRangeToGrid, type Range, type RangePath, rangeOf, WHOLE_SHEET } from "@zorvy/ranges";
import { CellKind, CellStore, type Cells, type WorkbookDraft, type WritableCells } from "@zorvy/workbook";
import { adjustFormulasForCut } from "../formulas/adjustFormulasForCut.ts";
import { unshareBeforeWriting } from "../formulas/sharedFormulas.ts";
import { assertRange, copyInstructionCells } from "../instruction/copyInstructionCells.ts";
import type { EditInstruction, UpdateCells } from "../instruction/EditInstruction.ts";
import { SheetOp } from "../instruction/SheetOp.ts";
import { updateMergedCells } from "./merges.ts";
import { copyRowProperties, moveHiddenState } from "./rows.ts";

type Moves = NonNullable<UpdateCells["movedRows"]>;

/** Returns the moves that restore the original order. */
function reverseMoves(moves: Moves): Moves {
  return moves.map(([from, to]) => [to, from]);
}

const FAILED = "Failed to update cells";

export function runUpdateCells(draft: WorkbookDraft, instruction: UpdateCells): EditInstruction[] {
  const { path, sparse, cutOptions } = instruction;
  const [sheet] = path;
  const given = copyInstructionCells(instruction.rows);
  assertRange(draft.model, path, FAILED, given);
  for (const end of cutOptions ? [cutOptions.srcPath, cutOptions.dstPath] : []) {
    assertRange(draft.model, end, "Incorrect cutOptions");
  }
  // Without -1 for whole rows, the slice has no row properties.
  const range = limitRangeToGrid(rangeOf(path));
  const restoreRows = copyRowProperties(draft, path, given);
  const content = CellStore.fork(given.slice(range));
  // A sparse update overwrites just the cells in `content`, so no range is passed; otherwise the
  // whole range is about to be cleared.
  const restoreShared = unshareBeforeWriting(draft, sheet, content, sparse ? undefined : range);
  // This must run before the write, as it also changes the formulas in `content`, which still
  // refer to the source of the cut.
  const restoreFormulas = cutOptions ? adjustFormulasForCut(draft, cutOptions, content) : [];
  const write = sparse ? writeListed : replaceRange;
  const [restoreCells, ...rest] = write(draft.cells(sheet)!, path, content, range);
  const restoreMerges = updateMergedCells(draft, instruction);
  moveHiddenState(draft, instruction);
  const { movedRows } = instruction;
  // Undoing a cut from A1 to C3 carries `cutBack` from C3 to A1, and undoing that swaps the ends
  // again.
  const cut = cutOptions ?? instruction.cutBack;
  const reversed = {
    ...(movedRows && { movedRows: reverseMoves(movedRows) }),
    ...(cut && { cutBack: { srcPath: cut.dstPath, dstPath: cut.srcPath } }),
  };
  // The list follows the opposite order of the steps above: rows, shared formulas and cut formulas
  // were handled before the cells, so they come after them.
  return [
    { ...restoreCells, ...restoreMerges, ...reversed },
    ...rest,
    ...restoreFormulas,
    ...restoreShared,
    ...restoreRows,
  ];
}

type Rollback = [UpdateCells, ...UpdateCells[]];

function replaceRange(cells: WritableCells, path: RangePath, content: Cells, range: Range): Rollback {
  // The slice must be taken before the range is cleared. Clearing is needed because a merge alone
  // would keep old cells that `content` lacks.
  const previous = cells.slice(range);
  cells.clear(range);
  cells.merge(content);
  return [{ t: SheetOp.UpdateCells, path, rows: previous }];
}

function writeListed(cells: WritableCells, path: RangePath, content: Cells): Rollback {
  const previous = new CellStore();
  const rollback: Rollback = [{ t: SheetOp.UpdateCells, path, rows: previous, sparse: true }];
  const write = (row: number, col: number) => {
    // An empty entry in the sparse rollback makes the reverse run remove the cell again.
    if (cells.kindAt(row, col) === CellKind.None) previous.setCell(row, col, {});
    else if (!hasNothing(cells, row, col)) previous.copyCell(row, col, cells);
    // In a sparse update, a listed cell without content would be removed.
    else
      rollback.push({
        t: SheetOp.UpdateCells,
        path: [path[0], row, col, row, col],
        rows: [{ r: row + 1, c: [cells.cell(row, col)!] }],
      });
    if (hasNothing(content, row, col)) cells.setCell(row, col, undefined);
    else cells.copyCell(row, col, content);
  };
  content.walk(WHOLE_SHEET, write, { byColumns: true });
  // If only cells were merged, the rollback must only split them again.
  if (!previous.usedArea) rollback[0] = { ...rollback[0], rows: [] };
  return rollback;
}

/**
 * A cell with just a style counts as having something, so it is copied rather than removed.
 */
function hasNothing(cells: Cells, row: number, col: number): boolean {
  return cells.isFormatOnlyAt(row, col) && cells.styleAt(row, col) === undefined;
}
