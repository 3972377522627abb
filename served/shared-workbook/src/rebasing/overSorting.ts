import { LOST_REFERENCE, type RangeReference, shiftFormulaRelative, withPath } from "@zorvy/formulas";
import {
  cellsAfterStep,
  cellsOf,
  copyToRow,
  type EditInstruction,
  formulaTextAt,
  hasContent,
  isWithin,
  looseCellsOf,
  mapContent,
  movesWholeLines,
  type Rows,
  readInSorting,
  SheetNames,
  SheetOp,
  type ShiftCells,
  shiftStore,
  type UpdateCells,
  type UpdateElement,
  type UpdateLines,
} from "@zorvy/instructions";
import {
  type CellShift,
  containsRange,
  containsSpan,
  intersectRanges,
  isWholeColumns,
  limitRangeToGrid,
  type Move,
  movingArea,
  openRange,
  type Range,
  type RangePath,
  rangeOf,
  ShiftAxis,
  spanOf,
  subtractRanges,
  toA1Text,
  toSqref,
  transformRangeForCellShift,
  transformRangeForCut,
  uniteRanges,
} from "@zorvy/ranges";
import { isEqual } from "@zorvy/utils";
import { CellStore, type Cells, type SpreadsheetModel, type WorkbookDraft } from "@zorvy/workbook";
import { inMovedLines, movedCells } from "./acrossLines.ts";
import { ALL_PARTS, VALUE } from "./CellFormats.ts";
import { type CellMove, isCellMove } from "./cellMoves.ts";
import { changesBetween } from "./changesBetween.ts";
import { carried, limitedMove } from "./cutCells.ts";
import { isNoteData, noteDataAt, onlyFollows, rangesIn, withPlaceOf } from "./followedFields.ts";
import { linesOf, onLines } from "./lineFormats.ts";
import { isNewer, type NewerCells, type YieldingCells } from "./newerCells.ts";
import { inPieces, isMergesOnly } from "./overCells.ts";
import type { ElementInstruction } from "./overElements.ts";

/** Each row that is followed by itself costs every step of the history. */
const MOST_LINES = 500;

type Insertion = ShiftCells<typeof SheetOp.InsertCells>;
type Deletion = ShiftCells<typeof SheetOp.DeleteCells>;
type RowsUpdate = UpdateLines<typeof SheetOp.UpdateRows>;
export type Sorting = UpdateCells &
  Required<Pick<UpdateCells, "movedRows">> & {
    /** Whether the cells on the left and on the right of its rows were empty, so that nobody knows whether any belong to them. */
    readonly isOpen?: readonly [left: boolean, right: boolean];
    /** Where other users have cut cells of its rows to. Formulas in the rows go on reading them, wherever these are then. */
    readonly apart?: readonly RangePath[];
  };

/** A sorting of rows in which other users have written since. It moves what stands there now, and its own cells are out of date. */
type SortingAnew = Sorting & { readonly isAnew: true };

export function isSorting(step: EditInstruction): step is Sorting {
  return "movedRows" in step && step.movedRows !== undefined;
}

export function isSortingAnew(step: EditInstruction): step is SortingAnew {
  return "isAnew" in step;
}

/** Cells that were written while a user sorted their rows go with these. */
export function cellsOverSorting(target: UpdateCells, sorting: Sorting): UpdateCells[] {
  const [sheet] = target.path;
  const range = limitRangeToGrid(rangeOf(target.path));
  const common = commonRange(target, sorting);
  if (!common || isMergesOnly(target)) return [target];
  const [top, left, bottom, right] = common;
  const moves = sorting.movedRows.filter(([from]) => from >= top && from <= bottom);
  if (!moves.length) return [target];
  const moved = inSortedRows(target.rows, { ...sorting, movedRows: moves }, [left, right]);
  const inRow = (row: number): Range => [row, left, row, right];
  if (target.sparse) return [{ ...target, path: [sheet, ...(moved.usedArea ?? range)], rows: moved }];
  if (moves.length === sorting.movedRows.length) return inPieces(target, moved, [range]);
  const staying = subtractRanges(
    [range],
    moves.map(([from]) => inRow(from)),
  );
  return inPieces(target, moved, uniteRanges([...staying, ...moves.map(([, to]) => inRow(to))]));
}

/** Rows that were hidden or shown while a user sorted them are meant with what stands in them. Their heights and formats stay. */
export function hidingOverSorting(target: RowsUpdate, { path, movedRows }: Sorting): RowsUpdate[] {
  const [first, last] = spanOf(target.path, ShiftAxis.Y);
  const moves = movedRows.filter(([from, to]) => from !== to && from >= first && from <= last);
  if (path[0] !== target.path[0] || !moves.length || !target.props.some(([name]) => name === "hidden")) return [target];
  const inRow = (row: number) => limitRangeToGrid([row, -1, row, -1]);
  const staying = subtractRanges(
    [limitRangeToGrid(linesOf(target))],
    moves.map(([from]) => inRow(from)),
  );
  return onLines(target, uniteRanges([...staying, ...moves.map(([, to]) => inRow(to))]));
}

/** A sorting for others, who may bring back what had stood beside its rows. */
export function withOpenSides(sorting: Sorting, cells: Cells | undefined): Sorting {
  if (!cells) return sorting;
  const [left, right] = columnsBeside(sorting).map((column) => column[1] >= 0 && !hasContent(cells, column));
  return { ...sorting, isOpen: [left!, right!] };
}

/** Whether cells come back right beside sorted rows, and may have been part of them. Then nobody knows to which one each belongs. */
export function returnsBeside(target: EditInstruction, reason: EditInstruction): boolean {
  if (target.t !== SheetOp.UpdateCells || !isSorting(reason) || !reason.isOpen || target.path[0] !== reason.path[0])
    return false;
  const { changes, changed = changes ?? ALL_PARTS } = target as Partial<NewerCells & YieldingCells>;
  if (isSorting(target) || !(changed & VALUE)) return false;
  const cells = cellsOf(target.rows);
  return (
    movesRows(reason) && columnsBeside(reason).some((column, side) => reason.isOpen![side] && hasContent(cells, column))
  );
}

/** The cells on the left and on the right of sorted rows. */
function columnsBeside({ path }: Sorting): [left: Range, right: Range] {
  const [top, left, bottom, right] = limitRangeToGrid(rangeOf(path));
  return [
    [top, left - 1, bottom, left - 1],
    [top, right + 1, bottom, right + 1],
  ];
}

/** Cells in which those of the sorted rows are where these have gone. */
export function inSortedRows(
  rows: Rows,
  { path, movedRows: moves }: Pick<Sorting, "path" | "movedRows">,
  [left, right]: readonly [number, number],
): CellStore {
  const cells = looseCellsOf(cellsOf(rows));
  const moved = CellStore.fork(cells);
  for (const [from] of moves) moved.clear([from, left, from, right]);
  const lastColumn = Math.min(right, cells.usedArea?.[3] ?? -1);
  const follow = readInSorting(path);
  for (const [from, to] of moves)
    for (let col = left; col <= lastColumn; col++)
      if (cells.kindAt(from, col)) copyToRow(moved, to, col, cells, from, follow);
  return moved;
}

/**
 * Cells that come back between the columns of sorted rows belong to these, and go with them. Nothing where they come back right beside
 * them: whether they had been part of the rows can't be told any more.
 */
export function insertionOverSorting(target: Insertion, sorting: Sorting): Insertion[] | undefined {
  if (!target.rows || target.path[0] !== sorting.path[0] || movesSortedRows(target, sorting)) return [target];
  const [, left, , right] = limitRangeToGrid(rangeOf(target.path));
  const [, first, , last] = limitRangeToGrid(rangeOf(sorting.path));
  if (left < first || left > last + 1) return [target];
  const moves = sorting.movedRows.filter(([from, to]) => from !== to);
  const isBeside = left === first || left === last + 1;
  if (isBeside) {
    const cells = cellsOf(target.rows);
    return moves.some(([row]) => hasContent(cells, [row, left, row, right])) ? undefined : [target];
  }
  return [{ ...target, rows: inSortedRows(target.rows, { ...sorting, movedRows: moves }, [left, right]) }];
}

/** What is said of the cells of one row, and goes with it. */
const ON_ROWS =
  /^worksheet\.(comments|threadedComments|hyperlinks|legacyDrawing|conditionalFormatting|dataValidations|extLst)\b/;

/** A comment or a link that one user gives a row while another one sorts it. */
export function elementOverSorting<Step extends ElementInstruction>(target: Step, sorting: Sorting): EditInstruction {
  const [sheet] = sorting.path;
  if (!isWithin(target.path, ["worksheet", sheet])) return target;
  let places: ReadonlyMap<number, number> | undefined;
  const rowAfter = (range: Range) => {
    const [row] = range;
    places ??= new Map(sorting.movedRows);
    return cellsAfterStep([sheet, ...range], { ...sorting, movedRows: [[row, places.get(row) ?? row]] })![1];
  };
  return mapContent(target, (name, value, trail) => {
    if (!ON_ROWS.test(trail)) return value;
    if (Array.isArray(value)) return rowsAfter(rangesIn(name, value, trail), sorting) ?? value;
    if (isNoteData(value)) {
      const [row, col] = [value.row.v_, value.column.v_];
      const next = rowAfter([row, col, row, col]);
      return next === row ? value : noteDataAt(value, next, col);
    }
    const [range] = typeof value === "string" ? rangesIn(name, value, trail) : [];
    const next = range && rowAfter(range);
    return range && next !== range[0] ? toA1Text([next!, range[1], next!, range[3]]) : value;
  });
}

/** What is said of single cells. Rules are for several, and not all of them go with their rows. */
const ON_CELL = /^(comments|threadedComments|hyperlinks|legacyDrawing)$/;

/** Lets comments and links follow their rows where a sorting moves others than it did when it was made. */
export function elementsBehindSorting({ worksheet }: SpreadsheetModel, sorting: Sorting): EditInstruction[] {
  const path = ["worksheet", sorting.path[0]];
  return Object.entries(worksheet[sorting.path[0]]!).flatMap(([prop, v]) => {
    if (!ON_CELL.test(prop)) return [];
    const moved = elementOverSorting({ t: SheetOp.UpdateElement, path, prop, v }, sorting) as UpdateElement;
    return changesBetween(v, moved.v, [...path, prop]);
  });
}

/** Whether a step only says in which row a comment or a link is. */
export function placesInRow(step: EditInstruction): boolean {
  if (step.t !== SheetOp.UpdateElement || !ON_CELL.test(`${step.path[2]}`) || !onlyFollows(step)) return false;
  return rangesIn("ref", step.v).every(([top, , bottom]) => top === bottom);
}

/** Lets a bundle that sorts rows know which of its steps only say where elements go with these. */
export function withRowPlaces(bundle: readonly EditInstruction[]): readonly EditInstruction[] {
  return bundle.some(isSorting) ? bundle.map((step) => withPlaceOf(step, "row")) : bundle;
}

/** The ranges of a rule once their rows are sorted. Nothing if they stay as they are, as those of all rows do. */
function rowsAfter(ranges: readonly Range[], { path, movedRows }: Sorting): string[] | undefined {
  const area = limitRangeToGrid(rangeOf(path));
  const places = new Map(movedRows);
  const next = ranges.flatMap((range): Range[] => {
    const common = intersectRanges(limitRangeToGrid(range), area);
    if (!common || (common[0] === area[0] && common[2] === area[2])) return [range];
    const [top, left, bottom, right] = common;
    const rows = Array.from({ length: bottom - top + 1 }, (_, at) => places.get(top + at) ?? top + at);
    return [...subtractRanges([range], [area]), ...rows.map((row): Range => [row, left, row, right])];
  });
  const united = uniteRanges(next);
  return isEqual(united, uniteRanges(ranges)) ? undefined : toSqref(united);
}

/** Rows that are sorted, or go back to their places, take along what other users have written into them. */
export function sortingOverCells(target: Sorting, reason: UpdateCells): Sorting[] {
  const changed = isCellMove(reason)
    ? reason.moves.flatMap(({ srcPath, dstPath }) => [srcPath, dstPath])
    : [reason.path];
  const isMet = changed.some((path) => commonRange(target, { ...reason, path }));
  if (!isMet || isMergesOnly(reason)) return [target];
  return [asAnew(isCellMove(reason) ? { ...target, apart: placesApart(target, reason) } : target)];
}

/** Where cells that have been cut out of sorted rows are once other users have cut more, or put some back. */
function placesApart({ path, apart = [] }: Sorting, { moves, cutBack }: CellMove): RangePath[] {
  const isIn = (place: RangePath, outer: RangePath) =>
    place[0] === outer[0] && containsRange(rangeOf(outer), rangeOf(place));
  if (cutBack) return apart.filter((place) => !moves.some(({ srcPath }) => isIn(place, srcPath)));
  const followed = apart.map((place) =>
    moves.reduce<RangePath>((next, move) => transformRangeForCut(next, move), place),
  );
  const area = limitRangeToGrid(rangeOf(path));
  const left = moves.filter(({ srcPath }) => srcPath[0] === path[0] && intersectRanges(rangeOf(srcPath), area));
  return [...followed, ...left.map(({ dstPath }) => dstPath)];
}

/**
 * Whoever sorts rows that another user has just sorted gives them the order that he has seen. Undo and redo have nothing to bring
 * back there, and neither can be had where the two have sorted different cells.
 */
export function sortingOverSorting(target: Sorting, reason: Sorting, yields: boolean): Sorting[] | undefined {
  if (!commonRange(target, reason)) return [target];
  const [own, other] = yields ? [target, reason] : [reason, target];
  const hasSameColumns = isEqual(spanOf(own.path, ShiftAxis.X), spanOf(other.path, ShiftAxis.X));
  // Two users may give rows the same order at once. It stays until both have taken it back.
  const isMeant = other.meant !== undefined && hasSameColumns && containsRange(rangeOf(other.path), rangeOf(own.path));
  if (isMeant && !isNewer(own)) return yields ? [] : [target];
  if (!isNewer(own) || !hasSameColumns || !containsRange(rangeOf(own.path), rangeOf(other.path)))
    return [own, other].every(movesRows) ? undefined : [movesRows(reason) ? asAnew(target) : target];
  return yields ? [sortedAgain(own, other)] : [];
}

/** Rows may be back in their places once other users have sorted them, too. */
function movesRows({ movedRows }: Sorting): boolean {
  return movedRows.some(([from, to]) => from !== to);
}

function isWithinLines([first, last]: readonly [number, number], row: number): boolean {
  return row >= first && row <= last;
}

/** Takes the `leaving` ones of some rows to those of their places that are in these lines. */
function gather(
  rows: readonly number[],
  leaving: readonly number[],
  lines: readonly [number, number],
): Sorting["movedRows"] {
  const places = [
    ...rows.filter((row) => !isWithinLines(lines, row)),
    ...rows.filter((row) => isWithinLines(lines, row)),
  ];
  return [...rows.filter((row) => !leaving.includes(row)), ...leaving].map((row, at) => [row, places[at]!] as const);
}

/** The sorting that gives rows the order of the first one where the other one has sorted them. */
export function sortedAgain(sorting: Sorting, done: Sorting): Sorting {
  const [moves, moved] = [new Map(sorting.movedRows), new Map(done.movedRows)];
  const movedRows = [...new Set([...moves.keys(), ...moved.keys()])].map(
    (row) => [moved.get(row) ?? row, moves.get(row) ?? row] as const,
  );
  return asAnew({ ...sorting, movedRows });
}

/** Whether a shift moves sorted rows with all their cells, as it does where it moves whole lines. */
export function movesSortedRows(shift: CellShift, { path }: Sorting): boolean {
  return shift.md === ShiftAxis.Y && containsSpan(spanOf(shift.path, ShiftAxis.X), spanOf(path, ShiftAxis.X));
}

/**
 * Sorted rows that the user deletes first come back to where he has seen them, as what stands beside them has stayed there. The
 * others keep their order. What another user has deleted is taken for whole rows, wherever they are now. Nothing where these are
 * too many to be followed.
 */
export function deletionOverSorting(
  deletion: Deletion,
  sorting: Sorting,
  yields: boolean,
): EditInstruction[] | undefined {
  const [sheet, top, left, bottom, right] = deletion.path;
  const isDeleted = (row: number) => isWithinLines([top, bottom], row);
  const isMet = sheet === sorting.path[0] && movesSortedRows(deletion, sorting);
  const leaving = sorting.movedRows.filter(([from]) => isDeleted(from)).sort(([a], [b]) => a - b);
  const gone = leaving.map(([, to]) => to);
  if (!isMet || gone.every(isDeleted)) return [deletion];
  const rows = sorting.movedRows.map(([, to]) => to).sort((a, b) => a - b);
  if (!yields) {
    if (bottom - top >= MOST_LINES) return undefined;
    const sorted = new Set(rows);
    const staying = Array.from({ length: bottom - top + 1 }, (_, at) => top + at).filter((row) => !sorted.has(row));
    const lines = [...gone, ...staying].sort((a, b) => b - a);
    return lines.map((row) => ({ ...deletion, path: [sheet, row, left, row, right] }));
  }
  const movedRows = gather(rows, gone, [top, bottom]);
  return [asAnew({ t: SheetOp.UpdateCells, path: sorting.path, rows: [], movedRows }), deletion];
}

/**
 * The rows that a sorting moves once another user has deleted some of them. Had it come first, he would have deleted these where it has
 * put them, and any rows between them that aren't sorted would have moved up.
 */
function rowsAround({ path, movedRows }: Sorting, deletion: Deletion): Sorting["movedRows"] {
  const [top, bottom] = spanOf(deletion.path, ShiftAxis.Y);
  const isDeleted = (row: number) => isWithinLines([top, bottom], row);
  if (movedRows.every(([from, to]) => isDeleted(from) === isDeleted(to))) return movedRows;
  const places = new Map(movedRows);
  const [first, last] = spanOf(path, ShiftAxis.Y);
  return Array.from(
    { length: last - first + 1 },
    (_, at) => [first + at, places.get(first + at) ?? first + at] as const,
  );
}

/** Nothing where only some of the cells of the rows have moved. */
export function sortingOverShift(target: Sorting, shift: CellShift, yields: boolean): Sorting[] | undefined {
  const isMet = target.path[0] === shift.path[0] && intersectRanges(rangeOf(target.path), rangeOf(movingArea(shift)));
  if (!isMet) return [target];
  if (!movesWholeLines(shift) && !movesSortedRows(shift, target)) return undefined;
  const [left, right] = spanOf(target.path, ShiftAxis.X);
  const path = transformRangeForCellShift(target.path, shift);
  if (!path) return [];
  const deletion = yields && isDeletion(shift) && shift.md === ShiftAxis.Y ? shift : undefined;
  const rows = (deletion ? rowsAround(target, deletion) : target.movedRows).flatMap(([from, to]) => {
    const row = transformRangeForCellShift([path[0], from, left, from, right], shift)?.[1];
    return row === undefined ? [] : { row, to };
  });
  // Where some are gone, the others keep their order.
  const places = rows.map(({ row }) => row).sort((a, b) => a - b);
  const movedRows = rows.sort((a, b) => a.to - b.to).map(({ row }, at) => [row, places[at]!] as const);
  const cells = looseCellsOf(cellsOf(target.rows));
  shiftStore(cells, shift);
  const apart = target.apart?.map((place) => transformRangeForCellShift(place, shift)).filter((place) => !!place);
  return [asAnew({ ...target, path, movedRows, rows: cells, ...(apart && { apart }) })];
}

/**
 * Rows that are sorted where another user has moved whole rows or columns. Nothing where only some of the cells have moved with these, since
 * nobody knows where they belong then.
 */
export function sortingOverLines(target: Sorting, move: Move): Sorting[] | undefined {
  const { path } = target;
  const { srcPath, dstPath } = limitedMove(move);
  const area = limitRangeToGrid(rangeOf(path));
  if (path[0] !== srcPath[0]) return [target];
  const isLeaving = (row: number) => containsSpan(spanOf(srcPath, ShiftAxis.Y), [row, row]);
  const rows = target.movedRows.filter(([from]) => isLeaving(from));
  const [leaves, lands] = [srcPath, dstPath].map((lines) => intersectRanges(rangeOf(lines), area));
  if (!rows.length || !(leaves ?? lands)) return [target];
  if (rows.length === target.movedRows.length && containsRange(rangeOf(srcPath), area)) {
    const down = dstPath[1] - srcPath[1];
    const movedRows = target.movedRows.map(([from, to]) => [from + down, to + down] as const);
    const moved = [path[0], ...area] as const;
    return [asAnew({ ...target, path: carried(moved, move), movedRows, rows: movedCells(cellsOf(target.rows), move) })];
  }
  const isWithin = [srcPath, dstPath].every((lines) =>
    containsSpan(spanOf(path, ShiftAxis.X), spanOf(lines, ShiftAxis.X)),
  );
  return isWithin && isWholeColumns(openRange(rangeOf(srcPath)))
    ? [asAnew({ ...target, rows: inMovedLines(target.rows, [{ srcPath, dstPath }]) })]
    : undefined;
}

/** The instruction that does this to a draft. */
export function fitSorting(draft: WorkbookDraft, step: SortingAnew): UpdateCells {
  const {
    isAnew: _,
    changes: meant,
    changed: ___,
    apart = [],
    ...sorting
  } = step as SortingAnew & Partial<NewerCells & YieldingCells>;
  const present = draft.model.worksheet[step.path[0]]!.sheetData;
  const range = limitRangeToGrid(rangeOf(step.path));
  const cells = CellStore.fork(present.slice(range));
  const lastColumn = Math.min(range[3], present.usedArea?.[3] ?? -1);
  const sheets = SheetNames.of(draft.model);
  const places = new Map(step.movedRows);
  const followRow = readInSorting(step.path, sheets);
  const follow = (reference: RangeReference, row: number) => {
    const sheet = apart.length ? sheets.sheetOf(reference, step.path[0]) : -1;
    const [top, left, bottom, right] = reference.path;
    const isApart = apart.some((place) => place[0] === sheet && containsRange(rangeOf(place), reference.path));
    if (!isApart) return followRow(reference, row);
    const isSorted = sheet === step.path[0] && containsRange(range, reference.path);
    const down = isSorted ? (places.get(top) ?? top) - top : 0;
    return withPath(reference, [top + down, left, bottom + down, right]);
  };
  for (const [from, to] of step.movedRows)
    for (let col = range[1]; col <= lastColumn; col++) copyToRow(cells, to, col, present, from, follow);
  restoreLostReferences(cells, step, present);
  return { ...sorting, rows: cells, ...(meant && !movesRows(step) && { meant }) };
}

/** A row that goes back to its place has again what it read from there, though its formulas have lost that on the way. */
function restoreLostReferences(cells: CellStore, { rows, movedRows }: SortingAnew, present: Cells): void {
  const former = cellsOf(rows);
  const origins = new Map(movedRows.map(([from, to]) => [to, from]));
  former.walkFormulas((row, col) => {
    const [from, text] = [origins.get(row), formulaTextAt(former, row, col)];
    const found = from === undefined ? undefined : formulaTextAt(present, from, col);
    if (!text || !found?.includes(LOST_REFERENCE) || shiftFormulaRelative(text, [row, col], [from!, col]) !== found)
      return;
    cells.setFormula(row, col, { ...cells.formulaAt(row, col)!, v_: text });
  });
}

function isDeletion(shift: CellShift): shift is Deletion {
  return shift.t === SheetOp.DeleteCells;
}

export function asAnew(sorting: Sorting): SortingAnew {
  return { ...sorting, isAnew: true };
}

function commonRange(one: UpdateCells, other: UpdateCells): Range | undefined {
  if (one.path[0] !== other.path[0]) return undefined;
  return intersectRanges(limitRangeToGrid(rangeOf(one.path)), limitRangeToGrid(rangeOf(other.path))) ?? undefined;
}
