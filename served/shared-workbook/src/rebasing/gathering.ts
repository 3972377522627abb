import { type EditInstruction, SheetOp } from "@zorvy/instructions";
import { type CellShift, ShiftAxis, spanOf, transformRangeForCellShift } from "@zorvy/ranges";
import { isEqual } from "@zorvy/utils";
import { asAnew, isSorting, movesSortedRows, type Sorting } from "./overSorting.ts";

type Lines = readonly [first: number, last: number];
type Moves = Sorting["movedRows"];

/**
 * A sorting that only takes rows to where the next step deletes them, or away from where the one before has brought them back. All others keep
 * their order, whoever gives it to them.
 */
type Gathering = Sorting & { readonly gathered: { readonly lines: Lines; readonly isBack: boolean } };

/** A bundle of which sortings say whether they only do that. */
export function withGatherings(bundle: readonly EditInstruction[]): readonly EditInstruction[] {
  return bundle.map((step, at) => {
    if (!isSorting(step)) return step;
    return asGathering(step, bundle[at + 1], false) ?? asGathering(step, bundle[at - 1], true) ?? step;
  });
}

/** The same step without that, which is only for the steps that it meets. */
export function withoutGathering(step: EditInstruction): EditInstruction {
  if (!isSorting(step) || !isGathering(step)) return step;
  const { gathered: _, ...sorting } = step;
  return sorting;
}

function isGathering(sorting: Sorting): sorting is Gathering {
  return "gathered" in sorting;
}

function asGathering(sorting: Sorting, shift: EditInstruction | undefined, isBack: boolean): Gathering | undefined {
  if (shift?.t !== (isBack ? SheetOp.InsertCells : SheetOp.DeleteCells) || shift.path[0] !== sorting.path[0])
    return undefined;
  const lines = spanOf(shift.path, ShiftAxis.Y);
  const staying = sorting.movedRows.filter(([from, to]) => !isWithin(lines, isBack ? from : to));
  return movesSortedRows(shift, sorting) && isInOrder(staying)
    ? { ...sorting, gathered: { lines, isBack } }
    : undefined;
}

function isInOrder(moves: Moves): boolean {
  return moves.toSorted(([a], [b]) => a - b).every(([, to], at, all) => !at || to > all[at - 1]![1]);
}

function isWithin([first, last]: Lines, row: number): boolean {
  return row >= first && row <= last;
}

/** Rows that are gathered where other users have moved whole lines find their place there, or are no longer gathered. */
export function gatheringOverShift(sorting: Sorting, shift: CellShift): Sorting {
  if (!isGathering(sorting)) return sorting;
  const { gathered, ...rest } = sorting;
  const [first, last] = gathered.lines;
  const moved = transformRangeForCellShift([sorting.path[0], first, -1, last, -1], shift);
  if (!moved || (shift.t === SheetOp.InsertCells && moved[3] - moved[1] > last - first)) return rest;
  return { ...rest, gathered: { ...gathered, lines: spanOf(moved, ShiftAxis.Y) } } as Gathering;
}

/**
 * A sorting behind another one, where one of them gathers rows. These go where they belong, and all others have the order that the other
 * sorting gives them. Nothing if neither does, or both want different rows in one place.
 */
export function sortingBesideGathered(target: Sorting, reason: Sorting): Sorting | undefined {
  const both = [target, reason];
  const [own, others] = both.map(({ path }) => spanOf(path, ShiftAxis.X));
  const sortings = both.filter((sorting) => !isGathering(sorting));
  if (target.path[0] !== reason.path[0] || !isEqual(own, others) || sortings.length === both.length) return undefined;
  const rows = [...new Set(both.flatMap(({ movedRows }) => movedRows.map(([from]) => from)))].sort((a, b) => a - b);
  const places = placesOfGathered(both.filter(isGathering), rows);
  if (!places) return undefined;
  const order = new Map(sortings.flatMap(({ movedRows }) => movedRows));
  const taken = new Set(places.values());
  const free = rows.filter((row) => !taken.has(row));
  const staying = rows.filter((row) => !places.has(row));
  staying.sort((a, b) => (order.get(a) ?? a) - (order.get(b) ?? b));
  for (const [at, row] of staying.entries()) places.set(row, free[at]!);
  const moved = new Map(reason.movedRows);
  const movedRows = rows.map((row) => [moved.get(row) ?? row, places.get(row)!] as const);
  const [sheet, top, left, bottom, right] = target.path;
  const path = [sheet, Math.min(top, reason.path[1]), left, Math.max(bottom, reason.path[3]), right] as const;
  const isLeft =
    isGathering(target) &&
    target.gathered.isBack &&
    reason.movedRows.some(([from, to]) => from !== to && isWithin(target.gathered.lines, from));
  const sorting = isLeft ? withoutGathering(target) : target;
  return asAnew({ ...sorting, path, movedRows } as Sorting);
}

/** Where rows go that are deleted there, and then those that come back, which may give way to others. */
function placesOfGathered(sortings: readonly Gathering[], rows: readonly number[]): Map<number, number> | undefined {
  const places = new Map<number, number>();
  const taken = new Set<number>();
  const moves = sortings.flatMap(({ gathered: { lines, isBack }, movedRows }) =>
    movedRows.flatMap(([from, to]) => (isWithin(lines, isBack ? from : to) ? { from, to, isBack } : [])),
  );
  moves.sort((one, other) => Number(one.isBack) - Number(other.isBack) || one.to - other.to || one.from - other.from);
  for (const { from, to, isBack } of moves) {
    if (places.get(from) === to) continue;
    const isFree = (row: number) => !taken.has(row);
    const place = isBack ? (rows.find((row) => row >= to && isFree(row)) ?? rows.findLast(isFree)) : to;
    if (place === undefined || taken.has(place) || places.has(from)) return undefined;
    places.set(from, place);
    taken.add(place);
  }
  return places;
}
