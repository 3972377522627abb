import {
  copyInstructionCells,
  copyToRow,
  type EditInstruction,
  expandSharedFormulas,
  referenceTransformForSorting,
  SameRowFormulas,
  SheetNames,
  SheetOp,
  shiftStore,
  type UpdateCells,
} from "@zorvy/instructions";
import {
  type CellShift,
  containsRange,
  containsSpan,
  intersectRanges,
  limitRangeToGrid,
  markWholeRowsAndColumns,
  mergeRanges,
  otherAxis,
  type Range,
  rangeOf,
  ShiftAxis,
  shiftedRange,
  spanOf,
  subtractRanges,
  transformRangeForCellShift,
} from "@zorvy/ranges";
import { CellKind, CellStore } from "@zorvy/workbook";
import { isMergesOnly, isSameSize } from "./rebaseOnShift.ts";

type Sorting = UpdateCells & Required<Pick<UpdateCells, "movedRows">>;

/** Whether an instruction moves cells to other rows. It contains these cells, but changes no values. */
export function isSorting(step: EditInstruction): step is Sorting {
  return step.t === SheetOp.UpdateCells && step.movedRows !== undefined;
}

/** Rebases an instruction on a sorting: cells move with their rows. */
export function rebaseOnSorting(
  target: EditInstruction,
  { path, movedRows }: Sorting,
  names: readonly string[],
): readonly EditInstruction[] {
  if (target.t !== SheetOp.UpdateCells || target.path[0] !== path[0] || isMergesOnly(target)) return [target];
  const range = limitRangeToGrid(rangeOf(target.path));
  const common = intersectRanges(range, limitRangeToGrid(rangeOf(path)));
  if (!common) return [target];
  // Formulas no longer follow cut cells that another user has separated.
  const { cutOptions: _, cutBack: __, ...plain } = target;
  const places = new Map(movedRows);
  const old = expandSharedFormulas(copyInstructionCells(target.rows));
  const cells = CellStore.fork(old);
  cells.clear(common);
  const follow = referenceTransformForSorting(path, new SheetNames(names));
  const ownRows = new SameRowFormulas();
  old.walk(common, (row, col) => copyToRow(cells, places.get(row) ?? row, col, old, row, follow, ownRows), {
    byColumns: true,
  });
  const at = (area: Range): UpdateCells => ({
    ...plain,
    path: [path[0], ...markWholeRowsAndColumns(area)],
    rows: cells.slice(area),
  });
  if (target.sparse) return cells.usedArea ? [at(cells.usedArea)] : [];
  const [top, left, bottom, right] = common;
  const lines = Array.from({ length: bottom - top + 1 }, (_, index): Range => {
    const row = places.get(top + index) ?? top + index;
    return [row, left, row, right];
  });
  return mergeRanges([...subtractRanges([range], [common]), ...lines]).map(at);
}

/**
 * Rebases a sorting on a shift of cells. Inserted rows stay where they are. Returns `undefined` if sorted rows were
 * deleted or split, because undoing one of the edits would then restore wrong rows.
 */
export function rebaseSortingOnShift(sorting: Sorting, shift: CellShift): UpdateCells[] | undefined {
  const { path, movedRows } = sorting;
  if (path[0] !== shift.path[0] || !intersectRanges(rangeOf(shiftedRange(shift)), rangeOf(path))) return [sorting];
  const across = otherAxis(shift.md);
  const isDeletion = shift.t === SheetOp.DeleteCells && shift.md === ShiftAxis.Y;
  if (isDeletion && intersectRanges(rangeOf(shift.path), rangeOf(path))) return undefined;
  if (!containsSpan(spanOf(shift.path, across), spanOf(path, across))) return undefined;
  const placed = transformRangeForCellShift(path, shift);
  if (!placed) return [];
  const [sheet, top, left, bottom, right] = path;
  const rows = expandSharedFormulas(copyInstructionCells(sorting.rows));
  const isParted = shift.t === SheetOp.InsertCells && !isSameSize(placed, path);
  for (let row = top; isParted && row <= bottom; row++)
    for (let col = left; col <= right; col++) if (rows.kindAt(row, col) === CellKind.None) rows.setCell(row, col, {});
  shiftStore(rows, shift);
  const moves = movedRows.flatMap((rows) => {
    const [from, to] = rows.map((row) => transformRangeForCellShift([sheet, row, left, row, right], shift)?.[1]);
    return from === undefined || to === undefined ? [] : [[from, to] as const];
  });
  return [{ ...sorting, path: placed, rows, movedRows: moves, ...(isParted && { sparse: true }) }];
}

/**
 * A sorting contains the cells as they were before it. So concurrently written cells must be written again after it, at
 * their new positions.
 */
export function rewriteSortedCells(
  steps: readonly EditInstruction[],
  sorting: EditInstruction,
  written: EditInstruction,
  now: readonly EditInstruction[],
): readonly EditInstruction[] {
  const isMet = isSorting(sorting) && written.t === SheetOp.UpdateCells && now[0] !== written;
  return isMet ? [...steps, ...now.map((step) => ({ ...step, sideEffect: true }))] : steps;
}

/** Combines two sortings into one with the order of `last`. Returns `undefined` if `last` lacks rows of `other`. */
export function combineSortings(last: Sorting, other: Sorting): Sorting | undefined {
  if (last.sparse || !containsRange(rangeOf(last.path), rangeOf(other.path))) return undefined;
  const places = new Map(other.movedRows);
  return { ...last, movedRows: last.movedRows.map(([from, to]) => [places.get(from) ?? from, to]) };
}
