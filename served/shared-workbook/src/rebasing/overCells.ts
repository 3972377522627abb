/*
 * Adapts an instruction to another one that has been carried out before it, either a write to the
 * same cells or a shift of cells. overShift chooses by the kind of target: elements have the
 * references in their content moved, rows and columns are followed as lines, and cells are cut
 * into pieces that move or stay. Pieces of cells come from inPieces, which keeps path and rows in
 * step. An empty list means that nothing is left to do, while undefined means that the target
 * can't be done any more.
 */
import {
  cellsOf,
  type EditInstruction,
  isWithin,
  looseCellsOf,
  mapContent,
  mergedRefShifter,
  movesWholeLines,
  type Rows,
  SheetOp,
  shiftStore,
  type UpdateCells,
} from "@zorvy/instructions";
import {
  type CellShift,
  containsSpan,
  intersectRanges,
  lastLine,
  limitRangeToGrid,
  type Move,
  movingArea,
  type Range,
  type RangePath,
  rangeOf,
  ShiftAxis,
  spanOf,
  subtractRanges,
  toSqref,
  transformRangeForCellShift,
  WHOLE_SHEET,
} from "@zorvy/ranges";
import type { CellStore, Cells, ModelPath } from "@zorvy/workbook";
import { crossLines, isOfLines } from "./acrossLines.ts";
import { isCellMove } from "./cellMoves.ts";
import {
  type Cutting,
  isCutting,
  isWholeMove,
  landingThere,
  lineMoveOverDeletion,
  movesBehind,
  type PiecesOf,
  withCellsPlaced,
} from "./cutCells.ts";
import { withoutDeletedColumns } from "./filteredColumns.ts";
import {
  isLineField,
  isNoteData,
  isOfNote,
  isShapeAnchor,
  type NoteData,
  noteDataAt,
  rangesIn,
} from "./followedFields.ts";
import { linesOf, onLines } from "./lineFormats.ts";
import { isElementInstruction, notesSorting } from "./overElements.ts";
import { shiftOverShift } from "./shiftOverShift.ts";

export function isMergePath(path: ModelPath): boolean {
  return path.length === 5 && path[2] === "mergeCells";
}

/** Makes an update without cells of whatever an instruction says about merged ranges. That names them by their cells alone. */
export function withSeparateMerges(step: EditInstruction): EditInstruction[] {
  type Refs = readonly { readonly ref: string }[];
  const merges = (sheet: number, inserted: Refs = [], deleted: Refs = []): EditInstruction[] => {
    const lists = { mergedCellsToInsert: inserted, mergedCellsToDelete: deleted };
    return inserted.length + deleted.length
      ? [{ t: SheetOp.UpdateCells, path: [sheet, ...WHOLE_SHEET], rows: [], sparse: true, ...lists }]
      : [];
  };
  if ((step.t === SheetOp.InsertElement || step.t === SheetOp.DeleteElement) && isMergePath(step.path)) {
    const refs = [step.content] as Refs;
    return step.t === SheetOp.InsertElement
      ? merges(Number(step.path[1]), refs)
      : merges(Number(step.path[1]), [], refs);
  }
  // An update of merges alone is already separate, and passes through the return below unchanged.
  if (step.t === SheetOp.UpdateCells && !isMergesOnly(step)) {
    const { mergedCellsToInsert, mergedCellsToDelete, ...cells } = step;
    return [cells, ...merges(step.path[0], mergedCellsToInsert, mergedCellsToDelete)];
  }
  if (step.t !== SheetOp.InsertCells && step.t !== SheetOp.DeleteCells) return [step];
  // The merges leave the options of the shift and follow it as an update of their own. An entry
  // with both oldRef and ref deletes the one and inserts the other.
  const { mergedUpdated = [], ...options } = step.options ?? {};
  const refsIn = (field: "ref" | "oldRef") => mergedUpdated.flatMap(({ [field]: ref }) => (ref ? { ref } : []));
  return [{ ...step, options }, ...merges(step.path[0], refsIn("ref"), refsIn("oldRef"))];
}

/** Whether it says something of merged ranges alone. */
export function isMergesOnly({ sparse, rows }: UpdateCells): boolean {
  // Only a literal empty array counts. A cell store without cells doesn't, so whoever converts
  // rows to stores has to leave these updates out.
  return !!sparse && Array.isArray(rows) && rows.length === 0;
}

/** New cells without those that the other instruction has written. */
export function overCells(target: UpdateCells, reason: UpdateCells): UpdateCells[] {
  const common = target.path[0] === reason.path[0] && intersectRanges(rangeOf(target.path), rangeOf(reason.path));
  if (!common || isMergesOnly(target)) return [target];
  // Without sparse, the other instruction has written blank cells too, so the whole overlap is
  // lost.
  const written = reason.sparse ? runsOf(cellsOf(reason.rows), common) : [common];
  if (!written.length) return [target];
  const cells = looseCellsOf(cellsOf(target.rows));
  // A blank in a target that isn't sparse empties its cell. Clearing cells would thus overwrite
  // what the other has written, and the range itself has to be split. A sparse target says nothing
  // of cells that it lacks, so it can stay whole.
  if (!target.sparse) return inPieces(target, cells, subtractRanges([rangeOf(target.path)], written));
  for (const range of written) cells.clear(range);
  return [{ ...target, rows: cells }];
}

/** New cells that the other instruction has written, too. */
export function commonCells(target: UpdateCells, reason: UpdateCells): UpdateCells[] {
  // This compares ranges alone, so both instructions must belong to the same sheet. Without an
  // overlap, the result is empty.
  const common = intersectRanges(rangeOf(target.path), rangeOf(reason.path));
  const written = common && (reason.sparse ? runsOf(cellsOf(reason.rows), common) : [common]);
  return inPieces(target, looseCellsOf(cellsOf(target.rows)), written ?? []);
}

export function overShift(target: EditInstruction, reason: CellShift, yields: boolean): EditInstruction[] | undefined {
  if (isElementInstruction(target)) {
    // An element is adapted only if it yields and belongs to the shifted sheet.
    return yields && isWithin(target.path, ["worksheet", reason.path[0]]) ? withMovedRanges(target, reason) : [target];
  }
  // Cells may be cut from one sheet and pasted into another. A shift on either sheet then matters,
  // even if the target writes elsewhere.
  const isCutThere =
    target.t === SheetOp.UpdateCells &&
    movesIn(target).some(({ srcPath, dstPath }) => srcPath[0] === reason.path[0] || dstPath[0] === reason.path[0]);
  if (target.path[0] !== reason.path[0] && !isCutThere) return [target];
  switch (target.t) {
    case SheetOp.InsertCells:
    case SheetOp.DeleteCells:
      return shiftOverShift(target, reason, yields);
    case SheetOp.UpdateCells:
      return cellsOverShift(target, reason);
    case SheetOp.UpdateColumns:
    case SheetOp.UpdateRows: {
      // Formats of columns move only with whole columns, and those of rows only with whole rows.
      // Inserting rows, or a few cells, leaves the columns where they are.
      const movesThem = movesWholeLines(reason) && (reason.md === ShiftAxis.X) === (target.t === SheetOp.UpdateColumns);
      return movesThem ? onLines(target, piecesAfter(linesOf(target), reason)) : [target];
    }
    default:
      return [target];
  }
}

/** All that an instruction says of cells that go elsewhere. */
function movesIn(step: UpdateCells): readonly Move[] {
  const { cutOptions, cutBack } = step;
  const moves = isCutting(step) ? step.taken.moves : isCellMove(step) ? step.moves : [];
  return [...moves, ...(cutOptions ? [cutOptions] : []), ...(cutBack ? [cutBack] : [])];
}

/** Nothing for a cut of which other users have deleted something, or in which they have inserted something. */
function cellsOverShift(target: UpdateCells, reason: CellShift): EditInstruction[] | undefined {
  // There are no cells to move here, just references. Those whose cells are gone drop out of their
  // list, and the step stays even if both lists end up empty.
  if (isMergesOnly(target)) {
    const refAfter = mergedRefShifter(reason);
    const moved = (merges: UpdateCells["mergedCellsToDelete"] = []) =>
      merges.map(({ ref }) => refAfter(ref)).flatMap((ref) => (ref ? { ref } : []));
    return [
      {
        ...target,
        mergedCellsToInsert: moved(target.mergedCellsToInsert),
        mergedCellsToDelete: moved(target.mergedCellsToDelete),
      },
    ];
  }
  // Lines that cross the shifted ones keep their path: just the cells inside them move.
  if (isOfLines(target) && movesWholeLines(reason) && crossLines(target.path, reason.path))
    return [withCellsPlaced(target, (rows) => shiftedCells(rows, reason))];
  const isLineMove = isOfLines(target) && !isCutting(target) && target.cutOptions && reason.t === SheetOp.DeleteCells;
  const rest = isLineMove && movesWholeLines(reason) ? lineMoveOverDeletion(target.cutOptions, reason) : undefined;
  if (rest) return rest;
  // The moved cut is needed first, since both the check for a torn cut and the update of what was
  // taken depend on it.
  const cuts = cutsAfter(target, (path) => transformRangeForCellShift(path, reason));
  if (isCutting(target) && tearsCut(target, reason, cuts.cutOptions)) return undefined;
  const taken = isCutting(target) ? takenAfter(target, reason, cuts.cutOptions) : {};
  const moves = isCellMove(target) && { moves: movesBehind(target.moves, piecesOver(reason)) };
  // On another sheet the written cells stay where they are, and only the account of where they
  // came from changes.
  if (target.path[0] !== reason.path[0]) return [{ ...target, ...cuts, ...taken, ...moves }];
  const cells = shiftedCells(target.rows, reason);
  // What tells of moves is taken out here, since inPieces copies all other fields into each piece,
  // and the same cut would then be told several times.
  const { cutOptions: _, cutBack: __, moves: ___, ...plain } = { moves, ...target, ...taken };
  const area = cells.usedArea;
  const pieces = inPieces(
    plain,
    cells,
    target.sparse ? (area ? [area] : []) : piecesAfter(rangeOf(target.path), reason),
  );
  // The first piece alone carries the cut and the moves. If the shift has left no piece, they go
  // as well.
  return pieces[0] ? pieces.with(0, { ...pieces[0], ...cuts, ...moves }) : pieces;
}

function shiftedCells(rows: Rows, shift: CellShift): CellStore {
  const cells = looseCellsOf(cellsOf(rows));
  shiftStore(cells, shift);
  return cells;
}

type Follow = (path: RangePath) => RangePath | null | undefined;

/** From where to where cells were cut, now that both have moved. Nothing is left of a cut of which one is gone. */
export function cutsAfter(target: UpdateCells, follow: Follow): Pick<UpdateCells, "cutOptions" | "cutBack"> {
  // A cut that has lost one end gives the key with undefined, not an empty object. Spread over the
  // target, this removes the old cut, which would otherwise survive with outdated paths.
  const moved = (name: "cutOptions" | "cutBack") => target[name] && { [name]: moveAfter(target[name], follow) };
  return { ...moved("cutOptions"), ...moved("cutBack") };
}

export function moveAfter(move: Move, follow: Follow): Move | undefined {
  const [srcPath, dstPath] = [follow(move.srcPath), follow(move.dstPath)];
  return srcPath && dstPath ? { srcPath, dstPath } : undefined;
}

/** Whether cut cells are gone, or no longer fit their new place, as the formulas that follow them need. */
function tearsCut({ taken, cutOptions }: Cutting, reason: CellShift, next: Move | undefined): boolean {
  // A single deleted cell within the source is enough, but a deletion on another sheet than the
  // source's doesn't count.
  const isGone = ({ srcPath }: Move) =>
    srcPath[0] === reason.path[0] && !!intersectRanges(rangeOf(srcPath), rangeOf(reason.path));
  return (
    (reason.t === SheetOp.DeleteCells && !taken.isBack && taken.moves.some(isGone)) ||
    (!!cutOptions && !isWholeMove(next))
  );
}

/** What is known of cut cells once other users have moved some. */
function takenAfter({ taken }: Cutting, reason: CellShift, cut: Move | undefined): Pick<Cutting, "taken"> {
  const follow = (path: RangePath) => transformRangeForCellShift(path, reason);
  const seen = cellsOf(taken.seen);
  if (taken.moves[0]?.srcPath[0] === reason.path[0]) shiftStore(seen, reason);
  // The cut that has just been moved takes precedence. Only without one is the path followed
  // earlier moved on.
  const followed = cut ?? (taken.followed && moveAfter(taken.followed, follow));
  return { taken: { ...taken, moves: movesBehind(taken.moves, piecesOver(reason)), seen, followed } };
}

/** Where the pieces of a range are after a shift. */
function piecesOver(reason: CellShift): PiecesOf {
  const follow = (path: RangePath) => transformRangeForCellShift(path, reason);
  // Each pair tells where a piece was and where it is now. Pieces that stay are paired with
  // themselves, and so is the whole range on another sheet.
  return (path) => {
    if (path[0] !== reason.path[0]) return [[path, path]];
    const [staying, moving] = partsIn(rangeOf(path), reason).map((ranges) =>
      ranges.map((range): RangePath => [path[0], ...range]),
    );
    return [
      ...staying!.map((piece) => [piece, piece] as const),
      ...moving!.flatMap((piece) => {
        const next = follow(piece);
        // A piece that has no place after the shift is left out of the pairs.
        return next ? [[piece, next] as const] : [];
      }),
    ];
  };
}

/** Where the cells of a range are after a shift, without those that it has inserted among them. */
function piecesAfter(range: Range, shift: CellShift): Range[] {
  // Take rows 3 to 8 of a sheet. If whole rows 5 and 6 are inserted, 3 to 4 stay and 5 to 8 become
  // 7 to 10, with the new rows in neither piece. If rows 5 and 6 are deleted instead, 3 to 4 stay
  // and 7 to 8 become 5 to 6.
  const [staying, moving] = partsIn(range, shift);
  const moved = moving.map((piece) => transformRangeForCellShift([shift.path[0], ...piece], shift));
  const arrived = moved.flatMap((path) => (path ? [rangeOf(path)] : []));
  return [...staying, ...subtractRanges(arrived, shift.t === SheetOp.InsertCells ? [rangeOf(shift.path)] : [])];
}

/** The cells of a range that a shift leaves in their places, and those that it moves. */
function partsIn(range: Range, shift: CellShift): [staying: Range[], moving: Range[]] {
  const area = rangeOf(movingArea(shift));
  const moving = intersectRanges(range, area);
  // Deleted cells lie in the moving area but don't move, so they are in neither list.
  return [
    subtractRanges([range], [area]),
    subtractRanges(moving ? [moving] : [], shift.t === SheetOp.DeleteCells ? [rangeOf(shift.path)] : []),
  ];
}

/**
 * An element goes with the cells that it lies on. One that is there can't be moved to cells that are gone, and a note on how these were
 * sorted is removed.
 */
function withMovedRanges(target: EditInstruction, shift: CellShift): EditInstruction[] | undefined {
  // The callback sets this for any reference that is lost, and the answer is chosen after the
  // whole content has been walked.
  let isGone = false;
  const moved = mapContent(withoutDeletedColumns(target, shift), (name, value, trail) => {
    if (isNoteData(value)) {
      const data = noteDataAfter(value, shift);
      isGone ||= !data;
      return data ?? value;
    }
    if (isLineField(trail, value, shift.md)) {
      const line = Number(value);
      const isDeleted = shift.t === SheetOp.DeleteCells && containsSpan(spanOf(shift.path, shift.md), [line, line]);
      // A deleted line makes only a note go. Other anchors slide to the line where the deletion
      // began, as lineAfter tells.
      isGone ||= isDeleted && isOfNote(trail) && movesWholeLines(shift);
      // The number goes back in the type that it came in, as text or as a number.
      return typeof value === "string" ? `${lineAfter(line, shift)}` : lineAfter(line, shift);
    }
    if (isShapeAnchor(trail, value)) return shapeAnchorAfter(value, shift);
    const paths = rangesIn(name, value, trail).map((range) =>
      transformRangeForCellShift([shift.path[0], ...range], shift),
    );
    if (!paths.length) return value;
    const texts = toSqref(paths.flatMap((path) => (path ? [rangeOf(path)] : [])));
    // A list is gone only when no range is left. A text is gone as soon as fewer remain than it
    // named: one that names two ranges and loses one counts as gone.
    isGone ||= texts.length < (Array.isArray(value) ? 1 : paths.length);
    return Array.isArray(value) ? texts : texts.join(" ");
  });
  if (isGone && target.t === SheetOp.UpdateElement) {
    // A scenario goes on naming a cell that is gone, and a note goes with it.
    if (["scenarios", "comments", "legacyDrawing"].includes(`${target.path[2]}`)) return [];
    // An update without a value removes the property.
    const { v: _, ...removal } = target;
    // A thread stays without its cell.
    const isThread = target.path[2] === "threadedComments" && target.prop === "ref";
    return isThread || notesSorting(target) ? [removal] : undefined;
  }
  // Whatever isn't an update of an element, such as an insertion, is dropped instead of refused.
  if (isGone) return [];
  return [moved];
}

function noteDataAfter(data: NoteData, shift: CellShift): NoteData | undefined {
  const [row, col] = [data.row.v_, data.column.v_];
  // The cell is followed as a range of one row and one column. In the resulting path the sheet
  // comes first, so its row and column are at 1 and 2.
  const cell = transformRangeForCellShift([shift.path[0], row, col, row, col], shift);
  return cell ? noteDataAt(data, cell[1], cell[2]) : undefined;
}

/** Where an anchor in a row or a column is then. Only whole lines take it along. */
function lineAfter(line: number, shift: CellShift): number {
  if (!movesWholeLines(shift)) return line;
  const [first, last] = spanOf(shift.path, shift.md);
  if (line < first) return line;
  const count = last - first + 1;
  return shift.t === SheetOp.InsertCells ? Math.min(line + count, lastLine(shift.md)) : Math.max(line - count, first);
}

function shapeAnchorAfter(corners: string, shift: CellShift): string {
  // Counted from 0, numbers 0 and 4 are columns, and 2 and 6 are rows. The ones between them stay
  // as they are.
  const isMoved = (at: number) => at % 4 === (shift.md === ShiftAxis.X ? 0 : 2);
  return corners
    .split(",")
    .map((number, at) => (isMoved(at) ? lineAfter(Number(number), shift) : Number(number)))
    .join(", ");
}

/** The cells of a store in a range, as stretches of its columns. */
export function runsOf(cells: Cells, range: Range): Range[] {
  const runs: Range[] = [];
  const add = (row: number, col: number) => {
    const last = runs.at(-1);
    // A cell right below the last run replaces it with one that has the same top. In column 0,
    // rows 0, 1 and 3 give the runs 0 to 1 and 3 to 3.
    runs.push([last?.[1] === col && last[2] === row - 1 ? runs.pop()![0] : row, col, row, col]);
  };
  // Going down the columns is what makes neighbours in a column follow each other. Row by row, a
  // range of several columns would fall into single cells.
  cells.walk(range, add, { byColumns: true });
  return runs;
}

export function inPieces(target: UpdateCells, cells: Cells, ranges: readonly Range[]): UpdateCells[] {
  // Pieces no longer hold the rows as a whole, so they can't go on telling that rows were moved.
  const { movedRows: _, ...plain } = target;
  return ranges.map(limitRangeToGrid).map((range) => {
    const piece: UpdateCells = { ...plain, path: [target.path[0], ...range], rows: cells.slice(range) };
    // Cut cells also carry what was taken, which has to be narrowed to the place of this piece.
    return isCutting(piece) ? landingThere(piece) : piece;
  });
}
