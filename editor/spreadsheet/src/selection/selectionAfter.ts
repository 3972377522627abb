import { movesCells, SheetOp } from "@zorvy/instructions";
import {
  containsCell,
  isWholeColumns,
  isWholeRows,
  limitRangeToGrid,
  type Range,
  type RangePath,
  rangeOf,
  tearsRange,
} from "@zorvy/ranges";
import { isEqual } from "@zorvy/utils";
import type { WorksheetNode } from "@zorvy/workbook";
import type { CommittedChange } from "../editing/CommandManager.ts";
import {
  areSortedApart,
  cellsAfterSteps,
  linesAfter,
  piecesAfter,
  placeAfter,
  stepsOf,
} from "../editing/cellsAfter.ts";
import { nextEntryAfter } from "../editing/nextEntryAfter.ts";
import { withWholeShifts } from "../editing/wholeShifts.ts";
import type { SheetSelection } from "../grid/fileView.ts";
import { blankRowBelow } from "./blankRowBelow.ts";
import { knownLinesAfter } from "./knownLines.ts";
import type { Cell } from "./SheetMap.ts";

/** What others have done to a sheet. */
interface SheetNews {
  readonly change: CommittedChange;
  /** Its index before that. */
  readonly sheet: number;
  /** Nothing if they have deleted it. */
  readonly now: WorksheetNode | undefined;
  /** Whether the user is entering something there. */
  readonly isEntering: boolean;
}

/**
 * What is selected goes with its cells when others insert or delete some, cut them, or sort them, in pieces if need be, and a blank cell below
 * a list with the end of that. `widen` takes in the merged ranges that a range would cut.
 */
export function selectionAfter(
  before: SheetSelection,
  news: SheetNews,
  widen: (range: Range) => Range,
): SheetSelection {
  const { sheet, change, now, isEntering } = news;
  const knownLines = now && (isEntering || before.knownLines) && knownLinesAfter(before, sheet, change, now);
  return { ...rangesWithCell(before, news, widen), ...(knownLines && { knownLines }) };
}

function rangesWithCell(before: SheetSelection, all: SheetNews, widen: (range: Range) => Range): SheetSelection {
  const pieces = before.ranges.map((range) => rangesAfter(range, newsOf(range, all)).map(widen));
  const ranges = pieces.flat();
  const start = pieces.slice(0, before.active).flat().length;
  // Whoever enters something goes on in the same cell.
  const news = before.filling || all.isEntering ? all : newsOf(before.ranges[before.active]!, all);
  const cell = activeCellAfter(before, news);
  const filling = fillingAfter(before, news);
  const active = ranges.findIndex((range, index) => index >= start && containsCell(range, ...cell));
  if (active >= 0) return atNextEntry({ ranges, active, activeCell: cell, ...filling }, before, news);
  if (isGone(before.activeCell, news))
    return nearGoneCell({ ranges, active: start, activeCell: cell, ...filling }, news.now);
  // Keys would change another cell than the one where the user is.
  return atNextEntry({ ranges: [widen([...cell, ...cell])], active: 0, activeCell: cell }, before, news);
}

/** A whole row or column goes where most of its contents go. */
function newsOf(range: Range, news: SheetNews): SheetNews {
  if (isWholeRows(range) === isWholeColumns(range)) return news;
  return { ...news, change: withWholeShifts([news.sheet, ...range], news.change, (share) => share > 0.5) };
}

function rangesAfter(range: Range, { sheet, change }: SheetNews): readonly Range[] {
  const path: RangePath = [sheet, ...range];
  return piecesAfter(path, change) ?? [rangeOf(placeAfter(path, change))];
}

function activeCellAfter(before: SheetSelection, { sheet, change }: SheetNews): Cell {
  const { ranges, active, activeCell, filling } = before;
  const selected = ranges[active]!;
  const range: RangePath = [sheet, ...selected];
  const cell: RangePath = [sheet, ...activeCell, ...activeCell];
  // Nobody fills a whole row or column.
  const isOfLines = isWholeRows(selected) || isWholeColumns(selected);
  const isCarried =
    isOfLines || areSortedApart(range, change) || !isEqual(placeAfter(range, change), linesAfter(range, change));
  const [, row, column] = isCarried ? placeAfter(cell, change) : linesAfter(cell, change);
  // Whoever enters one thing after another doesn't go back over that where others have moved only some cells of the range.
  return filling && !isOfLines && isTorn(range, change)
    ? [Math.max(row, activeCell[0]), Math.max(column, activeCell[1])]
    : [row, column];
}

/** Whether the ranges still have room for all that the user may be about to enter there. */
function fillingAfter(
  { ranges, filling }: SheetSelection,
  { sheet, change }: SheetNews,
): Pick<SheetSelection, "filling"> {
  if (!filling) return {};
  const isShort = ranges.some((range) => {
    const path: RangePath = [sheet, ...range];
    const [, top, left, bottom, right] = placeAfter(path, change);
    return isTorn(path, change) || bottom - top < range[2] - range[0] || right - left < range[3] - range[1];
  });
  return { filling: isShort ? "too-small" : filling };
}

/** Whether others have inserted or deleted cells so that only some of a range have moved. */
function isTorn(range: RangePath, change: CommittedChange): boolean {
  return stepsOf(change).some(
    (step) => (step.t === SheetOp.InsertCells || step.t === SheetOp.DeleteCells) && tearsRange(range, step),
  );
}

function isGone(cell: Cell, { sheet, change }: SheetNews): boolean {
  return !cellsAfterSteps([sheet, ...cell, ...cell], stepsOf(change).filter(movesCells));
}

/** Whoever fills a range of which others have deleted the last rows, with the cell where he was, goes on below the rest. */
function nearGoneCell(after: SheetSelection, now: WorksheetNode | undefined): SheetSelection {
  const { ranges, active, activeCell, filling } = after;
  const [top, left, , right] = limitRangeToGrid(ranges[active]!);
  const below = filling && now && blankRowBelow(now, ranges[active]!);
  if (!below) return { ...after, activeCell: [top, left] };
  return {
    ...after,
    ranges: ranges.toSpliced(active + 1, 0, below),
    active: active + 1,
    activeCell: [below[0], Math.min(activeCell[1], right)],
  };
}

/** Whoever is on a blank row below a list goes on below what others have added to that, and the same with the row to which Enter leads. */
function atNextEntry(after: SheetSelection, before: SheetSelection, { sheet, change, now }: SheetNews): SheetSelection {
  const { ranges, activeCell, nextRow } = before;
  const entryAfter = (from: Cell, to: Cell) =>
    now ? nextEntryAfter(from, to, change.before.worksheet[sheet]!, now) : to;
  const isOneCell = isEqual(ranges, [[...activeCell, ...activeCell]]);
  const next = isOneCell ? entryAfter(activeCell, after.activeCell) : after.activeCell;
  const moved =
    next === after.activeCell ? after : { ...after, ranges: [[...next, ...next] as const], activeCell: next };
  if (!nextRow) return moved;
  const [, , begin] = linesAfter([sheet, ...nextRow, ...nextRow], change);
  return { ...moved, nextRow: entryAfter(nextRow, [next[0] + 1, begin]) };
}
