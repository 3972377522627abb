import {
  cellsOf,
  type EditInstruction,
  looseCellsOf,
  movesWholeLines,
  SheetOp,
  type ShiftCells,
  shiftStore,
} from "@zorvy/instructions";
import {
  type CellShift,
  containsRange,
  intersectRanges,
  lengthOf,
  movingArea,
  openRange,
  otherAxis,
  type Range,
  type RangePath,
  rangeOf,
  type Span,
  spanOf,
  subtractRanges,
  transformRangeForCellShift,
  uniteRanges,
  withSpan,
} from "@zorvy/ranges";
import { isEqual } from "@zorvy/utils";
import type { ColumnNode } from "@zorvy/workbook";

type Insertion = ShiftCells<typeof SheetOp.InsertCells>;
type Shift = Insertion | ShiftCells<typeof SheetOp.DeleteCells>;

/**
 * Two shifts can both be had where they go the same way, move different cells or whole lines across each other, or one carries the
 * other along. What both delete goes once, and what one inserts among cells that the other deletes stays. Whole lines of which only some cells
 * have moved need `linesOverCells`.
 */
export function shiftOverShift(target: Shift, reason: CellShift, yields: boolean): Shift[] | undefined {
  if (!intersectRanges(rangeOf(movingArea(target)), rangeOf(movingArea(reason)))) return [target];
  if (target.md !== reason.md && movesWholeLines(target) && movesWholeLines(reason))
    return [{ ...target, ...rowsAfter(target, reason) }];
  if (carries(reason, target) && (yields || !carries(target, reason))) return carried(target, reason);
  if (carries(target, reason)) return [target];
  if (target.md !== reason.md) return crossing(target, reason);
  const across = otherAxis(target.md);
  const [own, other] = [spanOf(target.path, across), spanOf(reason.path, across)];
  if (!isEqual(own, other)) return movesWholeLines(target) ? undefined : inStrips(target, reason, yields);
  if (target.t === SheetOp.InsertCells) return carried(target, partAbove(reason, target));
  return reason.t === SheetOp.DeleteCells ? restOf(target, reason) : roundInserted(target, reason);
}

/** One of two shifts that cross, if either is of whole lines. What these bring along is among the cells that the other one has moved. */
function crossing(target: Shift, reason: CellShift): Shift[] | undefined {
  if (!movesWholeLines(target) && !movesWholeLines(reason)) return undefined;
  const path = transformRangeForCellShift(reason.path, target);
  return path ? carried(target, { ...reason, path }) : [target];
}

/**
 * Whole lines of which another user has moved some cells by a shift further up: these come or go where they are now, and the lines at their
 * place, where blank cells make up for that. Nothing for any other steps.
 */
export function linesOverCells(target: EditInstruction, reason: EditInstruction, yields: boolean): Shift[] | undefined {
  if (!isShift(target) || !isShift(reason) || target.md !== reason.md || !movesWholeLines(target)) return undefined;
  const { t, md } = target;
  const [[first], [, last]] = [spanOf(target.path, md), spanOf(reason.path, md)];
  const isFurtherUp = last < first;
  const common = spanOf(reason.path, otherAxis(md));
  const moved = isFurtherUp && shiftOverShift(within(target, common), reason, yields);
  if (!moved) return undefined;
  const path = withSpan(target.path, otherAxis(md), common);
  return t === SheetOp.InsertCells
    ? [target, { t: SheetOp.DeleteCells, path, md }, ...moved]
    : [...moved, { t: SheetOp.InsertCells, path, md }, target];
}

function isShift(step: EditInstruction): step is Shift {
  return step.t === SheetOp.InsertCells || step.t === SheetOp.DeleteCells;
}

/** Where only some of the lines across have shifts of both users, these are apart from the others. */
function inStrips(target: Shift, reason: CellShift, yields: boolean): Shift[] | undefined {
  const across = otherAxis(target.md);
  const [own, other] = [spanOf(target.path, across), spanOf(reason.path, across)];
  const common: Span = [Math.max(own[0], other[0]), Math.min(own[1], other[1])];
  const met = shiftOverShift(
    within(target, common),
    { ...reason, path: withSpan(reason.path, across, common) },
    yields,
  );
  if (!met || isEqual(own, common)) return met;
  const beside: Span[] = [
    [own[0], common[0] - 1],
    [common[1] + 1, own[1]],
  ];
  return [...met, ...beside.flatMap((span) => (span[0] <= span[1] ? within(target, span) : []))];
}

/** As much of a shift as it does to some of the lines across. */
function within({ cols: _, rows, ...shift }: Shift, span: Span): Shift {
  const path = withSpan(shift.path, otherAxis(shift.md), span);
  return { ...shift, path, ...(rows && { rows: looseCellsOf(cellsOf(rows)).slice(rangeOf(path)) }) };
}

/** Whether all that the inner shift moves lies behind the outer one's range, among the cells that this moves. */
function carries(outer: CellShift, inner: CellShift): boolean {
  const isBehind = outer.t === SheetOp.InsertCells || spanOf(inner.path, outer.md)[0] > spanOf(outer.path, outer.md)[1];
  return isBehind && containsRange(rangeOf(movingArea(outer)), rangeOf(movingArea(inner)));
}

function carried(target: Shift, reason: CellShift): Shift[] | undefined {
  const path = transformRangeForCellShift(target.path, reason);
  if (!path) return undefined;
  const cols = target.cols && columnsIn(target, path);
  return [{ ...target, path, ...rowsAfter(target, reason), ...(cols && { cols }) }];
}

/** The cells that an insertion brings along, behind another shift. */
function rowsAfter(target: Shift, reason: CellShift): Pick<Shift, "rows"> {
  if (!target.rows) return {};
  const rows = looseCellsOf(cellsOf(target.rows));
  shiftStore(rows, reason);
  return { rows };
}

/** The records of an insertion's own columns, at their new place. */
function columnsIn({ path: old, cols = [] }: Shift, path: RangePath): ColumnNode[] {
  return cols.flatMap((column) => {
    const [min, max] = [Math.max(column.min!, old[2] + 1), Math.min(column.max!, old[4] + 1)];
    return min <= max ? { ...column, min: min + path[2] - old[2], max: max + path[2] - old[2] } : [];
  });
}

/** What a deletion has left to delete behind another one. */
function restOf({ cols: _, ...target }: Shift, reason: CellShift): Shift[] {
  const path = transformRangeForCellShift(target.path, reason);
  return path ? [{ ...target, path }] : [];
}

/** The pieces of a deletion on both sides of what another user has inserted in it, from the last to the first. */
function roundInserted({ cols: _, ...target }: Shift, reason: CellShift): Shift[] | undefined {
  const path = transformRangeForCellShift(target.path, reason);
  if (!path) return undefined;
  const pieces = subtractRanges([rangeOf(path)], [rangeOf(reason.path)]);
  return pieces.reverse().map((range) => ({ ...target, path: [path[0], ...range] }));
}

/** An insertion between lines that another edit has deleted knows its place among them, for the time when they come back. */
export function withPlaceAmong(inserted: Insertion, deleted: CellShift, by: string): Insertion | undefined {
  const { path, md, within = [] } = inserted;
  const after = spanOf(path, md)[0] - spanOf(deleted.path, md)[0];
  return isAmong(inserted, deleted) ? { ...inserted, within: [{ by, after }, ...within] } : undefined;
}

/**
 * Another user's bundle as it is behind the own steps, of this id, and as it was in front of them. What it inserts between lines that these
 * delete knows its place among them.
 */
export function amongDeleted(
  behind: readonly EditInstruction[],
  inFront: readonly EditInstruction[],
  steps: readonly EditInstruction[],
  id: string,
): readonly EditInstruction[] {
  const [deleted, ...others] = steps.filter((step) => step.t === SheetOp.DeleteCells);
  const [inserted, ...more] = inFront.filter((step) => step.t === SheetOp.InsertCells);
  if (!deleted || !inserted || others.length || more.length) return behind;
  const placed = withPlaceAmong(inserted, deleted, id);
  return placed
    ? behind.map((step) => (step.t === SheetOp.InsertCells ? { ...step, within: placed.within! } : step))
    : behind;
}

/** Whether an insertion is between lines that another edit has deleted, or right beside them. */
export function isAmong(inserted: CellShift, deleted: CellShift): boolean {
  const [own, other] = [inserted, deleted].map(({ path }) => spanOf(path, inserted.md)) as [Span, Span];
  return !!commonStrip(inserted, deleted) && own[0] >= other[0] && own[0] <= other[1] + 1;
}

/** Where an insertion is between lines that these edits have deleted, now that they come back. Nothing if it isn't there any more. */
export function placeAmong(restored: Insertion, inserted: Insertion, edits: readonly string[]): Insertion | undefined {
  const { path, md } = restored;
  const [first, last] = spanOf(path, md);
  const [start, end] = spanOf(inserted.path, md);
  const place = inserted.within?.find(({ by, after }) => edits.includes(by) && first + after <= last + 1);
  const isThere = commonStrip(restored, inserted) && start === first;
  if (!place || !isThere) return undefined;
  return { ...inserted, path: withSpan(inserted.path, md, [start + place.after, end + place.after]) };
}

/** The rows or columns across in which two shifts both move cells the same way, if that is of whole lines or of cells alike. */
function commonStrip(one: CellShift, other: CellShift): Span | undefined {
  if (one.path[0] !== other.path[0] || one.md !== other.md || movesWholeLines(one) !== movesWholeLines(other))
    return undefined;
  const across = otherAxis(one.md);
  const [own, theirs] = [spanOf(one.path, across), spanOf(other.path, across)];
  const common: Span = [Math.max(own[0], theirs[0]), Math.min(own[1], theirs[1])];
  return common[0] <= common[1] ? common : undefined;
}

/**
 * Two insertions that have only some rows or columns in common, each in parts that have all of them or none. So each part finds its place
 * among what the other user has deleted. Nothing for any others.
 */
export function inCommonStrips(one: Insertion, other: Insertion): [Insertion[], Insertion[]] | undefined {
  const across = otherAxis(one.md);
  const common = one.within || other.within ? commonStrip(one, other) : undefined;
  if (!common || isEqual(spanOf(one.path, across), spanOf(other.path, across))) return undefined;
  const strips = (shift: Insertion) => {
    const [first, last] = spanOf(shift.path, across);
    const spans: Span[] = [[first, common[0] - 1], common, [common[1] + 1, last]];
    return spans.flatMap((span) => (span[0] <= span[1] ? (within(shift, span) as Insertion) : []));
  };
  return [strips(one), strips(other)];
}

/** The insertion there, with what it brings along. */
export function movedAmong(inserted: Insertion, restored: Insertion, edits: readonly string[]): Insertion | undefined {
  const place = placeAmong(restored, inserted, edits);
  const { path, md } = restored;
  const [start, first] = [place?.path ?? path, path].map((range) => spanOf(range, md)[0]) as [number, number];
  if (!place || start === first) return place;
  return carried(inserted, { ...restored, path: withSpan(path, md, [first, start - 1]) })?.[0] as Insertion | undefined;
}

/** Brings lines back on both sides of an insertion between them. */
export function roundPlace(restored: Insertion, place: Insertion): Insertion[] {
  const { path, md, rows, cols } = restored;
  const [first, last] = spanOf(path, md);
  const [start, end] = spanOf(place.path, md);
  const count = end - start + 1;
  const cells = rows && cellsOf(rowsAfter(restored, place).rows!);
  const piece = (from: Span, by: number): Insertion[] => {
    if (from[0] > from[1]) return [];
    const next = withSpan(path, md, [from[0] + by, from[1] + by]);
    const columns = cols && columnsIn({ ...restored, path: withSpan(path, md, from) }, next);
    return [
      {
        ...restored,
        path: next,
        ...(cells && { rows: cells.slice(rangeOf(next)) }),
        ...(columns && { cols: columns }),
      },
    ];
  };
  return [...piece([first, start - 1], 0), ...piece([start, last], count)];
}

/**
 * Of the lines that some steps insert, those that other users insert, too: what inserts just these once all the rest is there. Nothing unless
 * both do nothing but insert whole rows, or whole columns.
 */
export function linesWithin(
  steps: readonly EditInstruction[],
  others: readonly EditInstruction[],
): readonly EditInstruction[] | undefined {
  const [first] = steps;
  const all = [...steps, ...others];
  const isAlike = (step: EditInstruction) =>
    step.t === SheetOp.InsertCells &&
    first?.t === SheetOp.InsertCells &&
    step.path[0] === first.path[0] &&
    step.md === first.md &&
    movesWholeLines(step);
  if (!others.length || !all.every(isAlike)) return undefined;
  const { md, path } = first as Insertion;
  const [own, theirs] = [steps, others].map((bundle) => placesOf(bundle as readonly Insertion[]));
  const common = own!.flatMap((range) =>
    theirs!.flatMap((other): Range[] => {
      const both = intersectRanges(range, other);
      return both ? [both] : [];
    }),
  );
  return uniteRanges(common)
    .map((range): Insertion => ({ t: SheetOp.InsertCells, path: [path[0], ...openRange(range)], md }))
    .sort((one, other) => spanOf(one.path, md)[0] - spanOf(other.path, md)[0]);
}

/** Where the inserted cells are in the end. */
export function placesOf(insertions: readonly Insertion[]): readonly Range[] {
  const places = insertions.reduce<readonly (RangePath | null)[]>(
    (paths, step) => [...paths.map((path) => path && transformRangeForCellShift(path, step)), step.path],
    [],
  );
  return places.flatMap((path) => (path ? [rangeOf(path)] : []));
}

/** Steps and then a deletion. Lines that they would only have inserted for that aren't there at all. */
export function thenDeleting<Step extends EditInstruction>(steps: readonly Step[], deletion: Step): readonly Step[] {
  const last: EditInstruction | undefined = steps.at(-1);
  if (last?.t !== SheetOp.InsertCells || last.cols || deletion.t !== SheetOp.DeleteCells) return [...steps, deletion];
  const { path, md } = last;
  const [own, other] = [path, deletion.path].map((range) => spanOf(range, otherAxis(md)));
  const isWithin = path[0] === deletion.path[0] && containsRange(rangeOf(path), rangeOf(deletion.path));
  if (!isWithin || md !== deletion.md || !isEqual(own, other)) return [...steps, deletion];
  const [first, end] = spanOf(path, md);
  const left = end - lengthOf(spanOf(deletion.path, md));
  const rest = { ...last, path: withSpan(path, md, [first, left]), ...rowsAfter(last, deletion) };
  return [...steps.slice(0, -1), ...(left < first ? [] : [rest as EditInstruction as Step])];
}

/** As much of a deletion as lies in front of an insertion in the middle of it. */
function partAbove(deletion: CellShift, insertion: CellShift): CellShift {
  const { path, md } = deletion;
  return { ...deletion, path: withSpan(path, md, [spanOf(path, md)[0], spanOf(insertion.path, md)[0] - 1]) };
}
