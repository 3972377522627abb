/*
 * Moves instructions along when cells are inserted or deleted. Cell updates may fall into several
 * pieces, shifts are compared span by span, and elements are passed on to their own function. An
 * empty array means that nothing remains to be done, whereas `undefined` reports a conflict that
 * can't be expressed by moving the target. Stored cells carry their own positions, so they are
 * shifted together with the path.
 */
import {
  copyInstructionCells,
  type EditInstruction,
  expandSharedFormulas,
  isPathWithin,
  isSheetChange,
  mergedRefShifter,
  SheetOp,
  type ShiftCells,
  shiftStore,
  shiftsWholeRowsOrColumns,
  type UpdateCells,
} from "@zorvy/instructions";
import {
  type CellShift,
  containsSpan,
  intersectRanges,
  type Move,
  markWholeRowsAndColumns,
  otherAxis,
  type Range,
  type RangePath,
  rangeOf,
  ShiftAxis,
  shiftedRange,
  spanLength,
  spanOf,
  subtractRanges,
  transformRangeForCellShift,
  withSpan,
} from "@zorvy/ranges";
import { isElementInstruction } from "./rebaseOnListChange.ts";
import { shiftElement } from "./shiftElement.ts";

type Shift = ShiftCells<typeof SheetOp.InsertCells> | ShiftCells<typeof SheetOp.DeleteCells>;

/** Rebases an instruction on a shift of cells. Returns `undefined` if the shift would split its cells. */
export function rebaseOnShift(
  target: EditInstruction,
  reason: CellShift,
  isLater: boolean,
): readonly EditInstruction[] | undefined {
  if (target.t === SheetOp.UpdateCells) return cellsAfterShift(target, reason);
  if (isElementInstruction(target)) {
    const moved = isPathWithin(target.path, ["worksheet", reason.path[0]]) ? shiftElement(target, reason) : target;
    return moved ? [moved] : [];
  }
  if (isSheetChange(target) || target.path[0] !== reason.path[0]) return [target];
  if (target.t === SheetOp.InsertCells || target.t === SheetOp.DeleteCells)
    return shiftAfterShift(target, reason, isLater);
  // Properties of rows and columns only move with whole rows and columns.
  const path = shiftsWholeRowsOrColumns(reason) ? transformRangeForCellShift(target.path, reason) : target.path;
  return path ? [{ ...target, path }] : [];
}

/**
 * Rebases a shift on another one. Returns `undefined` if that would split shifted cells. Of two insertions at the same
 * position, the later one comes second.
 */
function shiftAfterShift(target: Shift, reason: CellShift, isLater: boolean): Shift[] | undefined {
  if (!intersectRanges(rangeOf(shiftedRange(target)), rangeOf(shiftedRange(reason)))) return [target];
  // Whole rows and whole columns can be shifted independently of each other. With partial ranges,
  // the shifted cells would be torn apart.
  if (target.md !== reason.md)
    return shiftsWholeRowsOrColumns(target) && shiftsWholeRowsOrColumns(reason) ? [target] : undefined;
  const across = otherAxis(target.md);
  const [own, other] = [spanOf(target.path, target.md), spanOf(reason.path, target.md)];
  // `reason` moves only part of the target's width here. That does no harm if it starts behind the
  // target: with own rows 3 to 4, a start at row 10 leaves it as it is, a start at row 2 is a
  // conflict.
  if (!containsSpan(spanOf(reason.path, across), spanOf(target.path, across)))
    return other[0] > own[1] ? [target] : undefined;
  const [first, last] = own;
  const count = spanLength(other);
  if (reason.t === SheetOp.InsertCells) {
    // New cells inside a range to be deleted are a conflict. For a deletion of rows 5 to 8, an
    // insertion at 7 gives `undefined`, one at 9 changes nothing, and two rows at 5 move it to 7
    // to 10.
    if (other[0] > first || (other[0] === first && !isLater && target.t === SheetOp.InsertCells))
      return target.t === SheetOp.DeleteCells && other[0] <= last ? undefined : [target];
    return [moved(target, count)];
  }
  // An insertion inside deleted lines goes to where these began. With rows 4 to 8 deleted, one at
  // row 6 moves by max(-2, -5) to 4, and one at row 12 by max(-8, -5) to 7.
  if (target.t === SheetOp.InsertCells)
    return [first <= other[0] ? target : moved(target, Math.max(other[0] - first, -count))];
  const path = transformRangeForCellShift(target.path, reason);
  return path ? [{ ...target, path }] : [];
}

/** Returns a shift that is moved by `by` rows or columns, with its content. */
function moved(target: Shift, by: number): Shift {
  const { path, md, rows, cols } = target;
  const [first, last] = spanOf(path, md);
  const next = withSpan(path, md, [first + by, last + by]);
  return {
    ...target,
    path: next,
    ...(rows && { rows: movedStore(rows, md, by) }),
    ...(cols && { cols: cols.map((column) => ({ ...column, min: column.min! + by, max: column.max! + by })) }),
  };
}

function movedStore(rows: NonNullable<Shift["rows"]>, md: ShiftAxis, by: number) {
  const cells = expandSharedFormulas(copyInstructionCells(rows));
  const lines: RangePath = md === ShiftAxis.Y ? [0, 0, -1, Math.abs(by) - 1, -1] : [0, -1, 0, -1, Math.abs(by) - 1];
  // Inserting or deleting lines at the very start moves all cells by the same amount. Without the
  // check, `by` of 0 would make a range that ends at -1.
  if (by) shiftStore(cells, { t: by > 0 ? SheetOp.InsertCells : SheetOp.DeleteCells, path: lines, md });
  return cells;
}

/**
 * New cells move with their positions, and aren't written into cells that another edit has inserted between them.
 */
function cellsAfterShift(target: UpdateCells, reason: CellShift): UpdateCells[] {
  const { cutOptions, cutBack, ...plain } = target;
  const whole = { ...plain, ...cutAfter("cutOptions", cutOptions, reason), ...cutAfter("cutBack", cutBack, reason) };
  if (target.path[0] !== reason.path[0]) return [whole];
  // Without cells to move, only the merged ranges are shifted, and those with no place left are
  // dropped.
  if (isMergesOnly(target)) {
    const refAfter = mergedRefShifter(reason);
    const [mergedCellsToInsert, mergedCellsToDelete] = [target.mergedCellsToInsert, target.mergedCellsToDelete].map(
      (merges = []) => merges.flatMap(({ ref }) => refAfter(ref) ?? []).map((ref) => ({ ref })),
    );
    return [{ ...target, mergedCellsToInsert: mergedCellsToInsert!, mergedCellsToDelete: mergedCellsToDelete! }];
  }
  const cells = expandSharedFormulas(copyInstructionCells(target.rows));
  shiftStore(cells, reason);
  const listed = cells.usedArea ? [cells.usedArea] : [];
  // Only the first piece takes the cut along, so that it isn't carried out once per piece. A
  // sparse update stays in one piece, or vanishes if it has no cells.
  return (target.sparse ? listed : piecesAfter(rangeOf(target.path), reason)).map((piece, at) => {
    const range = markWholeRowsAndColumns(piece);
    return { ...(at ? plain : whole), path: [target.path[0], ...range], rows: cells.slice(range) };
  });
}

/** Whether an instruction only changes merged ranges. */
export function isMergesOnly({ sparse, rows }: UpdateCells): boolean {
  return !!sparse && Array.isArray(rows) && rows.length === 0;
}

export function isSameSize(one: RangePath, other: RangePath): boolean {
  return [ShiftAxis.X, ShiftAxis.Y].every((axis) => spanLength(spanOf(one, axis)) === spanLength(spanOf(other, axis)));
}

/** Formulas no longer follow cut cells that another user has separated. */
function cutAfter(name: "cutOptions" | "cutBack", move: Move | undefined, reason: CellShift) {
  const [srcPath, dstPath] = [move?.srcPath, move?.dstPath].map(
    (path) => path && transformRangeForCellShift(path, reason),
  );
  // A cut pairs each source cell with one at the destination, so both ranges need the same number
  // of rows and columns.
  const isLeft = srcPath && dstPath && isSameSize(srcPath, dstPath);
  return isLeft ? { [name]: { srcPath, dstPath } } : {};
}

/** Returns the positions of a range after a shift, without cells that were inserted into it. */
function piecesAfter(range: Range, shift: CellShift): Range[] {
  // For rows 2 to 6 and two whole rows inserted at 4, rows 2 to 3 stay and 4 to 6 arrive at 6 to
  // 8, which makes two pieces. If rows 4 to 5 are deleted instead, only row 6 arrives, at 4.
  const area = rangeOf(shiftedRange(shift));
  const moving = intersectRanges(range, area);
  const taken = shift.t === SheetOp.DeleteCells ? [rangeOf(shift.path)] : [];
  const arrived = subtractRanges(moving ? [moving] : [], taken).flatMap((piece) => {
    const path = transformRangeForCellShift([shift.path[0], ...piece], shift);
    return path ? [rangeOf(path)] : [];
  });
  const inserted = shift.t === SheetOp.InsertCells ? [rangeOf(shift.path)] : [];
  return [...subtractRanges([range], [area]), ...subtractRanges(arrived, inserted)];
}
