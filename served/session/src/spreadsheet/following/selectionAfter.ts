import { movesCells } from "@zorvy/instructions";
import {
  containsCell,
  isWholeColumns,
  isWholeRows,
  limitRangeToGrid,
  type Range,
  type RangePath,
  rangeOf,
} from "@zorvy/ranges";
import {
  type CommittedChange,
  cellsAfterSteps,
  type SheetSelection,
  withWholeShifts,
} from "@zorvy/spreadsheet-editor/shared";
import { isEqual } from "@zorvy/utils";
import { areSortedApart, linesAfter, piecesAfter, placeAfter } from "./places.ts";

type Cell = SheetSelection["activeCell"];

/** What others have done to a sheet. */
interface SheetNews {
  readonly change: CommittedChange;
  /** Its index before that. */
  readonly sheet: number;
}

/**
 * What is selected goes with its cells when others insert or delete some, cut them, or sort them, in pieces if need be.
 * `widen` takes in the merged ranges that a range would cut.
 */
export function selectionAfter(before: SheetSelection, all: SheetNews, widen: (range: Range) => Range): SheetSelection {
  const pieces = before.ranges.map((range) => rangesAfter(range, newsOf(range, all)).map(widen));
  const ranges = pieces.flat();
  const start = pieces.slice(0, before.active).flat().length;
  const news = newsOf(before.ranges[before.active]!, all);
  const cell = activeCellAfter(before, news);
  const active = ranges.findIndex((range, index) => index >= start && containsCell(range, ...cell));
  if (active >= 0) return withNextRow({ ranges, active, activeCell: cell }, before, news);
  if (isGone(before.activeCell, news)) {
    const [top, left] = limitRangeToGrid(ranges[start]!);
    return { ranges, active: start, activeCell: [top, left] };
  }
  // Keys would change another cell than the one where the user is.
  return withNextRow({ ranges: [widen([...cell, ...cell])], active: 0, activeCell: cell }, before, news);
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

function activeCellAfter({ ranges, active, activeCell }: SheetSelection, { sheet, change }: SheetNews): Cell {
  const selected = ranges[active]!;
  const range: RangePath = [sheet, ...selected];
  const cell: RangePath = [sheet, ...activeCell, ...activeCell];
  const isCarried =
    isWholeRows(selected) ||
    isWholeColumns(selected) ||
    areSortedApart(range, change) ||
    !isEqual(placeAfter(range, change), linesAfter(range, change));
  const [, row, column] = isCarried ? placeAfter(cell, change) : linesAfter(cell, change);
  return [row, column];
}

function isGone(cell: Cell, { sheet, change }: SheetNews): boolean {
  return !cellsAfterSteps([sheet, ...cell, ...cell], change.steps.filter(movesCells));
}

/** The row to which Enter leads goes along, too. */
function withNextRow(after: SheetSelection, { nextRow }: SheetSelection, { sheet, change }: SheetNews): SheetSelection {
  if (!nextRow) return after;
  const [, row, column] = linesAfter([sheet, ...nextRow, ...nextRow], change);
  return { ...after, nextRow: [row, column] };
}
