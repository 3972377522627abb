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

/** A change by other users, for one of its sheets. */
interface SheetNews {
  readonly change: CommittedChange;
  /** The index of the sheet before the change. */
  readonly sheet: number;
}

/**
 * Returns the selection after other users have inserted, deleted, cut or sorted cells. The selected cells stay
 * selected, if necessary as several ranges. `widen` extends a range so that it doesn't split merged cells.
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
  // The active cell is no longer in a selected range, so only that cell is selected. Typing has to change the same cell
  // as before.
  return withNextRow({ ranges: [widen([...cell, ...cell])], active: 0, activeCell: cell }, before, news);
}

/** The selection of a whole row or column follows most of its contents. */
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

/** Adjusts the row to which Enter moves as well. */
function withNextRow(after: SheetSelection, { nextRow }: SheetSelection, { sheet, change }: SheetNews): SheetSelection {
  if (!nextRow) return after;
  const [, row, column] = linesAfter([sheet, ...nextRow, ...nextRow], change);
  return { ...after, nextRow: [row, column] };
}
