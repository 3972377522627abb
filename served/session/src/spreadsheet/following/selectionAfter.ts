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
  adjustPartialShifts,
  type CommittedChange,
  cellsAfterSteps,
  type SheetSelection,
} from "@zorvy/spreadsheet-editor/shared";
import { isEqual } from "@zorvy/utils";
import { isSplitBySorting, rangeAfter, rangeAfterShifts, rangesAfterSorting } from "./places.ts";

type Cell = SheetSelection["activeCell"];

/** A change by other users, for one of its sheets. */
interface SheetChange {
  readonly change: CommittedChange;
  /** The index of the sheet before the change. */
  readonly sheet: number;
}

/**
 * Returns the selection after other users have inserted, deleted, cut or sorted cells. The selected cells stay
 * selected, if necessary as several ranges. `widen` extends a range so that it doesn't split merged cells.
 */
export function selectionAfter(
  before: SheetSelection,
  all: SheetChange,
  widen: (range: Range) => Range,
): SheetSelection {
  const pieces = before.ranges.map((range) => rangesAfter(range, changeForRange(range, all)).map(widen));
  const ranges = pieces.flat();
  const start = pieces.slice(0, before.active).flat().length;
  const news = changeForRange(before.ranges[before.active]!, all);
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
function changeForRange(range: Range, news: SheetChange): SheetChange {
  if (isWholeRows(range) === isWholeColumns(range)) return news;
  return { ...news, change: adjustPartialShifts([news.sheet, ...range], news.change, (share) => share > 0.5) };
}

function rangesAfter(range: Range, { sheet, change }: SheetChange): readonly Range[] {
  const path: RangePath = [sheet, ...range];
  return rangesAfterSorting(path, change) ?? [rangeOf(rangeAfter(path, change))];
}

function activeCellAfter({ ranges, active, activeCell }: SheetSelection, { sheet, change }: SheetChange): Cell {
  const selected = ranges[active]!;
  const range: RangePath = [sheet, ...selected];
  const cell: RangePath = [sheet, ...activeCell, ...activeCell];
  const isCarried =
    isWholeRows(selected) ||
    isWholeColumns(selected) ||
    isSplitBySorting(range, change) ||
    !isEqual(rangeAfter(range, change), rangeAfterShifts(range, change));
  const [, row, column] = isCarried ? rangeAfter(cell, change) : rangeAfterShifts(cell, change);
  return [row, column];
}

function isGone(cell: Cell, { sheet, change }: SheetChange): boolean {
  return !cellsAfterSteps([sheet, ...cell, ...cell], change.steps.filter(movesCells));
}

/** Adjusts the row to which Enter moves as well. */
function withNextRow(
  after: SheetSelection,
  { nextRow }: SheetSelection,
  { sheet, change }: SheetChange,
): SheetSelection {
  if (!nextRow) return after;
  const [, row, column] = rangeAfterShifts([sheet, ...nextRow, ...nextRow], change);
  return { ...after, nextRow: [row, column] };
}
