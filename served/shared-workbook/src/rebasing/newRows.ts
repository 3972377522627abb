import {
  cellsAfterStep,
  cellsOf,
  type EditInstruction,
  SheetOp,
  type ShiftCells,
  type UpdateElement,
} from "@zorvy/instructions";
import {
  boundingRange,
  containsRange,
  fromA1Text,
  intersectRanges,
  isWholeRows,
  lastLine,
  limitRangeToGrid,
  type Range,
  type RangePath,
  rangeOf,
  ShiftAxis,
  type Span,
  spanOf,
  withSpan,
} from "@zorvy/ranges";
import { isEqual } from "@zorvy/utils";
import { type SpreadsheetModel, valueAt } from "@zorvy/workbook";
import { changesValues } from "./newerCells.ts";
import { placeOf } from "./overElements.ts";
import type { Reason } from "./Reason.ts";
import { resizesList } from "./resizedLists.ts";

type Bundle = readonly EditInstruction[];

/** Says where a list ends now, and how many rows were blank below that when its user did so, in its columns and as a whole. */
type Ending = UpdateElement & { readonly open: number; readonly openLines: number };

/** Lets a list take in so many rows below it that were blank. */
type Growing = Ending & {
  readonly grown: number;
  /** Whether these have come behind others', whose user knows what he writes below them. */
  readonly isBehind?: boolean;
};

/** Takes blank rows away, for others that come in above them. So many more are blank below, and it leaves those that have got content. */
type MakingRoom = ShiftCells<typeof SheetOp.DeleteCells> & { readonly spare: number };

export function isGrowing(step: EditInstruction): step is Growing {
  return "grown" in step && resizesList(step);
}

function isMakingRoom(step: EditInstruction): step is MakingRoom {
  return step.t === SheetOp.DeleteCells && "spare" in step;
}

/** Whether a step only makes place for rows that two users have added at once. */
export function makesPlace(step: EditInstruction): boolean {
  return "isForNew" in step;
}

/** What stays of an edit when its user takes back the rows. It is said in one of these bundles. */
export function placesMade(...bundles: readonly Bundle[]): Bundle {
  return bundles.map((bundle) => bundle.filter(makesPlace)).find(({ length }) => length) ?? [];
}

/** What other users have done, for those who come behind an edit that was `made` so that a list takes in some of their entries. */
export function withRowsTaken(bundle: Bundle, made: Bundle): Bundle {
  const lists = made.flatMap((step): RangePath[] =>
    resizesList(step) && step.ofOthers ? [[Number(step.path[1]), ...fromA1Text(`${step.v}`)!]] : [],
  );
  const isTaken = (step: EditInstruction) =>
    step.t === SheetOp.UpdateCells &&
    lists.some(([sheet, ...list]) => step.path[0] === sheet && containsRange(list, rangeOf(step.path)));
  return lists.length ? bundle.map((step) => (isTaken(step) ? { ...step, isRow: true } : step)) : bundle;
}

function isRow(step: EditInstruction): boolean {
  return "isRow" in step;
}

/** How a list has grown, for those who come behind the new rows. */
export function asGrown(step: EditInstruction): EditInstruction {
  if (!isGrowing(step)) return step;
  const { grown: _, open: __, openLines: ___, ...rest } = step;
  return rest;
}

/** `before` is the workbook that the step was made for. */
export function withGrowth<Step extends EditInstruction>(step: Step, before: SpreadsheetModel): Step {
  if (!resizesList(step)) return step;
  const [old, next] = [valueAt(before, placeOf(step)), step.v].map((ref) => fromA1Text(`${ref}`));
  const worksheet = before.worksheet[Number(step.path[1])];
  if (!worksheet || !old || !next || next[2] < old[2] || !isEqual(old.with(2, next[2]), next)) return step;
  const [, left, last, right] = old;
  // Whoever says anew where a list ends fills its blank last row.
  const bottom = last === next[2] ? last - 1 : last;
  const merges = worksheet.mergeCells.mergeCell.flatMap(({ ref }) => {
    const range = fromA1Text(ref ?? "");
    return range ? [range] : [];
  });
  const blankBelow = (end: number, first: number, last: number) => {
    const below: Range = [end + 1, first, lastLine(ShiftAxis.Y), last];
    let next = below[2] + 1;
    for (const range of merges) if (intersectRanges(range, below)) next = Math.min(next, range[0]);
    worksheet.sheetData.walk(below, (row, col) => {
      if (worksheet.sheetData.isBareAt(row, col)) return false;
      next = Math.min(next, row);
      return true;
    });
    return next - end - 1;
  };
  const ending = endsList(step)
    ? step
    : { ...step, open: blankBelow(next[2], left, right), openLines: blankBelow(next[2], 0, lastLine(ShiftAxis.X)) };
  const count = next[2] - bottom;
  return blankBelow(bottom, left, right) < count ? ending : { ...ending, grown: count };
}

function endsList(step: EditInstruction): step is Ending {
  return "open" in step && resizesList(step);
}

/**
 * Two users may write into the same row below a list before they hear of each other, while at least one of them lets the list take that in.
 * Then the other user's rows come in front of the own ones, as if he had inserted them there. Where too few rows are blank below for that,
 * nothing is left of the own edit, nor of what its user goes on to write into its rows.
 */
export function withRowsInFront(own: Bundle, { bundle }: Reason): readonly [own: Bundle | undefined, reason: Bundle] {
  const reason = bundle.map((step) => (isMakingRoom(step) ? besideNew(step, own) : step));
  const mine = own.find(isGrowing);
  const theirs = reason.filter(isGrowing).find((step) => !mine || isSameEnd(step, mine));
  const list = mine ?? theirs;
  // What other users have written below the list without letting it grow, such as a total, is no row of it.
  if (!list || !(theirs || reason.some(isRow)) || (!(mine && theirs) && reason.some(makesPlace))) return [own, reason];
  const [, left, , right] = fromA1Text(`${list.v}`)!;
  const end = endOf(list);
  const below: RangePath = [Number(list.path[1]), end + 1, left, lastLine(ShiftAxis.Y), right];
  const [filled, filledByThem] = [own, reason].map((bundle) => rowsFilled(bundle, below));
  // One of them has left rows blank that were there for the other one, who had inserted these.
  if (filled && filledByThem && (filled[1] < filledByThem[0] || filledByThem[1] < filled[0])) return [own, reason];
  // Undo and redo may say once more where a list ends, though they write nothing below it.
  if ((mine && !filled) || (theirs && !filledByThem)) return [own, reason];
  const whole = reason.findLast((step) => resizesList(step) && step.ofOthers && isSameField(step, list)) ?? theirs;
  const rows = mine ? ([end + 1, end + mine.grown] as const) : filled;
  const theirRows = whole ? ([end + 1, fromA1Text(`${(whole as UpdateElement).v}`)![2]] as const) : filledByThem;
  if (!rows || !theirRows || (!mine && own.some((step) => writesBeyond(step, below)))) return [own, reason];
  const start = Math.max(rows[0], theirRows[0]);
  const more = theirRows[1] + 1 - start;
  if (more < 1) return [own, reason];
  const spareIn = (field: "open" | "openLines") => {
    const blank = [mine, theirs].flatMap((step) => (step ? step.grown + step[field] : []));
    return Math.min(...blank) - (rows[1] - end) - more;
  };
  const [spare, spareLines] = [spareIn("open"), spareIn("openLines")];
  const columns = spareLines < 0 ? ([left, right] as const) : ([-1, -1] as const);
  const place = (first: number, length: number) => {
    const path: RangePath = [Number(list.path[1]), first, columns[0], first + length - 1, columns[1]];
    return { path, md: ShiftAxis.Y, isForNew: true } as const;
  };
  const making = (from: number, length: number, spare: number): Bundle => [
    { t: SheetOp.DeleteCells, ...place(from, length), spare } as MakingRoom,
    { t: SheetOp.InsertCells, ...place(start, length) },
  ];
  if (spare < 0) return [undefined, [...making(start, rows[1] + 1 - start, 0), ...reason]];
  const [open, openLines] = [mine?.open, mine?.openLines].map((blank = 0) => Math.max(blank - more, 0));
  return [
    own.map((step) => (step === mine ? ({ ...mine, open, openLines, isBehind: true } as EditInstruction) : step)),
    [...making(rows[1] + 1, more, spareLines < 0 ? spare : spareLines), ...reason],
  ];
}

/**
 * Where entries stand below a list that belong to it: while one user has added its last row, another one has written below that, which was
 * still blank for him. The `own` steps come behind the `others`.
 */
export function writtenBelow(own: Bundle, others: Bundle): RangePath[] {
  const all = [...others, ...own];
  const isOwn = own.some(isGrowing);
  return all.flatMap((step, at) => {
    if (!endsList(step) || !step.open || (isOwn && (at < others.length || "isBehind" in step))) return [];
    const [, left, last, right] = fromA1Text(`${step.v}`)!;
    const below: RangePath = [Number(step.path[1]), last + 1, left, last + step.open, right];
    const now = all.slice(at + 1).reduce<RangePath | null>((path, next) => path && cellsAfterStep(path, next), below);
    const first = now && (isOwn ? now[1] : rowsFilled(own, now)?.[0]);
    if (!now || !first || all.some((other) => writesBeyond(other, now))) return [];
    return [withSpan(now, ShiftAxis.Y, [first, now[3]])];
  });
}

/** Whether a step writes into a range and beside it, and so no row of the list above. */
function writesBeyond(step: EditInstruction, [sheet, ...range]: RangePath): boolean {
  if (step.t !== SheetOp.UpdateCells || step.sideEffect || step.path[0] !== sheet || !changesValues(step)) return false;
  const written = rangeOf(step.path);
  const isInside = isWholeRows(written) || (range[1] <= written[1] && written[3] <= range[3]);
  return !isInside && !!intersectRanges(written, range);
}

/** Where lists are now that these steps have let grow, and by how many rows each time. */
export function grownLists(steps: Bundle): (readonly [path: RangePath, count: number])[] {
  return steps.flatMap((step, at) => {
    const list: RangePath | null = isGrowing(step) ? [Number(step.path[1]), ...fromA1Text(`${step.v}`)!] : null;
    const now = steps.slice(at + 1).reduce((path, next) => path && cellsAfterStep(path, next), list);
    return now && isGrowing(step) ? [[now, step.grown] as const] : [];
  });
}

/** From the first to the last row in which a bundle writes below a list. */
function rowsFilled(bundle: Bundle, [sheet, ...below]: RangePath): Span | undefined {
  const areas = bundle.flatMap((step) => {
    const isWritten = step.t === SheetOp.UpdateCells && !step.sideEffect && changesValues(step);
    const { usedArea } = isWritten && step.path[0] === sheet ? cellsOf(step.rows) : {};
    const area = usedArea && intersectRanges(usedArea, below);
    return area ? [area] : [];
  });
  const all = boundingRange(areas);
  return all && [all[0], all[2]];
}

/** The last row of the list before it has grown. */
function endOf({ v, grown }: Growing): number {
  return fromA1Text(`${v}`)![2] - grown;
}

function isSameEnd(one: Growing, other: Growing): boolean {
  return isSameField(one, other) && endOf(one) === endOf(other);
}

function isSameField(one: UpdateElement, other: UpdateElement): boolean {
  return isEqual(placeOf(one).map(String), placeOf(other).map(String));
}

/** The same below what the own edit writes. */
function besideNew(room: MakingRoom, own: Bundle): MakingRoom {
  let { path, spare } = room;
  const [, left, , right] = limitRangeToGrid(rangeOf(path));
  for (const step of own) {
    if (step.t !== SheetOp.UpdateCells || step.sideEffect || step.path[0] !== path[0]) continue;
    const { usedArea } = cellsOf(step.rows);
    const area = usedArea && intersectRanges(usedArea, [0, left, lastLine(ShiftAxis.Y), right]);
    const [first, last] = spanOf(path, ShiftAxis.Y);
    const by = area ? area[2] + 1 - first : 0;
    if (area && area[0] > last) spare = Math.min(spare, area[0] - last - 1);
    else if (by > 0 && by <= spare) [path, spare] = [withSpan(path, ShiftAxis.Y, [first + by, last + by]), spare - by];
  }
  return { ...room, path, spare };
}
