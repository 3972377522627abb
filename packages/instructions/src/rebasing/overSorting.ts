/*
 * Brings sortings of rows into step with edits made at the same time. Written cells move along
 * with the sorted rows, while a sorting that meets written cells or shifted lines is marked by
 * asAnew as out of date. The cells of a marked sorting are rebuilt from the draft in fitSorting,
 * so until then only its path and its movedRows can be relied on.
 */
import {
  type CellShift,
  intersectRanges,
  limitRangeToGrid,
  movingArea,
  type Range,
  rangeOf,
  subtractRanges,
  transformRangeForCellShift,
  uniteRanges,
} from "@zorvy/ranges";
import { CellStore, type WorkbookDraft } from "@zorvy/workbook";
import { movesWholeLines } from "../execution/runShiftCells.ts";
import { copyToRow } from "../formulas/copyToRow.ts";
import { looseCellsOf } from "../formulas/sharedFormulas.ts";
import { cellsOf } from "../instruction/cellsOf.ts";
import type { EditInstruction, UpdateCells } from "../instruction/EditInstruction.ts";
import type { NewerCells } from "./newerCells.ts";
import { inPieces, isMergesOnly } from "./overCells.ts";

export type Sorting = UpdateCells & Required<Pick<UpdateCells, "movedRows">>;

/** A sorting of rows in which others have written since. It moves what stands there now, and its own cells are out of date. */
type SortingAnew = Sorting & { readonly isAnew: true };

export function isSorting(step: EditInstruction): step is Sorting {
  return "movedRows" in step && step.movedRows !== undefined;
}

export function isSortingAnew(step: EditInstruction): step is SortingAnew {
  return "isAnew" in step;
}

/** Cells that were written while somebody sorted their rows go with these. */
export function cellsOverSorting(target: UpdateCells, sorting: Sorting): UpdateCells[] {
  const [sheet] = target.path;
  const range = limitRangeToGrid(rangeOf(target.path));
  const common = commonRange(target, sorting);
  if (!common || isMergesOnly(target) || target.cutOptions) return [target];
  const [top, left, bottom, right] = common;
  const moves = sorting.movedRows.filter(([from]) => from >= top && from <= bottom);
  if (!moves.length) return [target];
  const cells = looseCellsOf(cellsOf(target.rows));
  const moved = CellStore.fork(cells);
  const inRow = (row: number): Range => [row, left, row, right];
  // Empties all source rows before filling any, and copies from `cells` rather than `moved`, since
  // a row can be both source and destination. With the moves [2, 3] and [3, 2], clearing row 3
  // later would wipe out what had just come from row 2.
  for (const [from] of moves) moved.clear(inRow(from));
  // A range can reach to the edge of the grid, so copying ends at the last used column. Without
  // used cells, -1 keeps the loop from running.
  const lastColumn = Math.min(right, cells.usedArea?.[3] ?? -1);
  for (const [from, to] of moves)
    for (let col = left; col <= lastColumn; col++) if (cells.kindAt(from, col)) copyToRow(moved, to, col, cells, from);
  // Rows can land outside the old range, so the path follows the cells that are in use now.
  if (target.sparse) return [{ ...target, path: [sheet, ...(moved.usedArea ?? range)], rows: moved }];
  if (moves.length === sorting.movedRows.length) return inPieces(target, moved, [range]);
  // Cells that aren't sparse also empty what they cover, so the ranges must follow the rows
  // exactly. If rows 1 to 2 were written and a longer sorting has the move [1, 4], row 2 stays,
  // row 4 joins, and row 1 is left out unless another move ends there.
  const staying = subtractRanges(
    [range],
    moves.map(([from]) => inRow(from)),
  );
  return inPieces(target, moved, uniteRanges([...staying, ...moves.map(([, to]) => inRow(to))]));
}

/** Rows that are sorted, or go back to their places, take along what others have written into them. */
export function sortingOverCells(target: Sorting, reason: UpdateCells): Sorting[] {
  return commonRange(target, reason) && !isMergesOnly(reason) ? [asAnew(target)] : [target];
}

/** Nothing where only some of the cells of the rows have moved. */
export function sortingOverShift(target: Sorting, shift: CellShift): Sorting[] | undefined {
  const isMet = target.path[0] === shift.path[0] && intersectRanges(rangeOf(target.path), rangeOf(movingArea(shift)));
  if (!isMet) return [target];
  if (!movesWholeLines(shift)) return undefined;
  const path = transformRangeForCellShift(target.path, shift);
  if (!path) return [];
  const rows = target.movedRows.flatMap(([from, to]) => {
    const row = transformRangeForCellShift([path[0], from, -1, from, -1], shift)?.[1];
    return row === undefined ? [] : { row, to };
  });
  // Where some are gone, the others keep their order.
  const places = rows.map(({ row }) => row).sort((a, b) => a - b);
  // Sources that remain, in the order of their old destinations, fill the rows that they now take
  // up. If row 3 is deleted from [2, 4], [3, 2], [4, 3], rows 2 and 3 remain, and the moves become
  // [3, 2], [2, 3].
  const movedRows = rows.sort((a, b) => a.to - b.to).map(({ row }, at) => [row, places[at]!] as const);
  return [asAnew({ ...target, path, movedRows })];
}

/** The instruction that does this to a draft. */
export function fitSorting(draft: WorkbookDraft, step: SortingAnew): UpdateCells {
  const { isAnew: _, ...sorting } = step;
  const present = draft.model.worksheet[step.path[0]]!.sheetData;
  const range = limitRangeToGrid(rangeOf(step.path));
  const cells = CellStore.fork(present.slice(range));
  const lastColumn = Math.min(range[3], present.usedArea?.[3] ?? -1);
  // Reads from `present` and writes to the fork, so that a row overwritten by one move is still
  // there for the next. Blank cells are copied too, or the destination would keep its former
  // content there.
  for (const [from, to] of step.movedRows)
    for (let col = range[1]; col <= lastColumn; col++) copyToRow(cells, to, col, present, from);
  return { ...sorting, rows: cells };
}

function asAnew(sorting: Sorting): SortingAnew {
  // isNewer goes by the mere presence of `changes`, so the key is taken out and not just set to
  // undefined.
  const { changes: _, ...plain } = sorting as Sorting & Partial<NewerCells>;
  return { ...plain, isAnew: true };
}

function commonRange(one: UpdateCells, other: UpdateCells): Range | undefined {
  if (one.path[0] !== other.path[0]) return undefined;
  return intersectRanges(limitRangeToGrid(rangeOf(one.path)), limitRangeToGrid(rangeOf(other.path))) ?? undefined;
}
