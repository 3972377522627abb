import {
  containsCell,
  lastRowOrColumn,
  type RangePath,
  rangeOf,
  ShiftAxis,
  type Span,
  spanOf,
  withSpan,
} from "@zorvy/ranges";
import { CellKind } from "@zorvy/workbook";
import { hasData } from "../areas/growToData.ts";
import { findSummedSpans } from "../areas/totalLines.ts";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { type ResizedList, resizeLists } from "../following/resizeLists.ts";
import { hasHeader } from "../regions/hasHeader.ts";
import { resizedTablesAt } from "../tables/extendTables.ts";

/**
 * Extends references to a whole data region if empty cells were inserted between its last row and its total, or between
 * its header and its first row. Tables define their own rows. To be called after the insertion.
 */
export function extendTotals(context: InstructionContext, inserted: RangePath, axis: ShiftAxis): void {
  const [first, last] = spanOf(inserted, axis);
  const lists = [
    ...listsBefore(context, inserted, axis).map((list): ResizedList => [list, [list[0], last]]),
    ...listsBelowHeader(context, inserted, axis).map((list): ResizedList => [list, [first, list[1]]]),
    ...(axis === ShiftAxis.Y ? resizedTablesAt(context.model, inserted) : []),
  ];
  if (lists.length) resizeLists(context, inserted, axis, lists);
}

/** Returns the data regions that end directly before the inserted cells, and have their total directly after them. */
function listsBefore(context: InstructionContext, inserted: RangePath, axis: ShiftAxis): Span[] {
  const [first, last] = spanOf(inserted, axis);
  if (first < 2 || last >= lastRowOrColumn(axis)) return [];
  const worksheet = context.worksheet(inserted[0]);
  const lists: Span[] = [];
  worksheet.sheetData.walk(rangeOf(withSpan(inserted, axis, [last + 1, last + 1])), (row, col) => {
    lists.push(...findSummedSpans(worksheet, row, col, first - 1, axis));
  });
  return lists;
}

/**
 * Returns the data regions that begin directly after the inserted cells, and have a header directly before them: a row
 * with values that aren't data. Columns aren't tested, because text there is more likely another label.
 */
function listsBelowHeader(context: InstructionContext, inserted: RangePath, axis: ShiftAxis): Span[] {
  const [first, last] = spanOf(inserted, axis);
  if (axis === ShiftAxis.X || first === 0) return [];
  const worksheet = context.worksheet(inserted[0]);
  const { sheetData } = worksheet;
  const above = rangeOf(withSpan(inserted, axis, [first - 1, first - 1]));
  if (!hasData(sheetData, above)) return [];
  const headed = new Map<number, boolean>();
  const isHeaded = (col: number) => {
    if (!headed.has(col))
      headed.set(col, containsCell(above, first - 1, col) && !isDataCell(context, inserted[0], first - 1, col));
    return headed.get(col);
  };
  const lists: Span[] = [];
  sheetData.walkFormulas((row, col) => {
    if (row <= last + 1 || !isHeaded(col)) return;
    lists.push(...findSummedSpans(worksheet, row, col, row - 1).filter(([start]) => start === last + 1));
  });
  return lists;
}

/** Whether a cell contains data, and not the total of the cells above or a header of those below. */
function isDataCell({ model }: InstructionContext, sheet: number, row: number, col: number): boolean {
  const worksheet = model.worksheet[sheet]!;
  const { sheetData } = worksheet;
  if (sheetData.formulaAt(row, col)) return !findSummedSpans(worksheet, row, col, row - 1).length;
  if (sheetData.kindAt(row, col) !== CellKind.Number) return false;
  const [, left, , right] = sheetData.usedArea!;
  return !hasHeader(model, sheet, [row, left, row + 1, right]);
}
