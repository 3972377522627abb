import { lastLine, type RangePath, rangeOf, ShiftAxis, type Span, spanOf, withSpan } from "@zorvy/ranges";
import { CellKind } from "@zorvy/workbook";
import { summedLines } from "../areas/totalLines.ts";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { type ResizedList, resizeLists } from "../following/resizeLists.ts";
import { tablesWith } from "../tables/growTables.ts";

/**
 * Comes after blank cells have been inserted. Where they lie between a list and the total right behind it, or between its header and
 * its first row, they belong to the list, so what reads all of it reads them too. A table says by itself which rows it has.
 */
export function takeIntoTotals(context: InstructionContext, inserted: RangePath, axis: ShiftAxis): void {
  const [first, last] = spanOf(inserted, axis);
  const lists = [
    ...listsBefore(context, inserted, axis).map((list): ResizedList => [list, [list[0], last]]),
    ...listsBelowHeader(context, inserted, axis).map((list): ResizedList => [list, [first, list[1]]]),
    ...(axis === ShiftAxis.Y ? tablesWith(context.model, inserted) : []),
  ];
  if (lists.length) resizeLists(context, inserted, axis, lists);
}

/** The lists that end where the cells begin, and have their total behind these. */
function listsBefore(context: InstructionContext, inserted: RangePath, axis: ShiftAxis): Span[] {
  const [first, last] = spanOf(inserted, axis);
  if (first < 2 || last >= lastLine(axis)) return [];
  const worksheet = context.worksheet(inserted[0]);
  const lists: Span[] = [];
  worksheet.sheetData.walk(rangeOf(withSpan(inserted, axis, [last + 1, last + 1])), (row, col) => {
    lists.push(...summedLines(worksheet, row, col, first - 1, axis));
  });
  return lists;
}

/** The lists that begin behind the cells, and have a header before these. A column is more likely to be another heading. */
function listsBelowHeader(context: InstructionContext, inserted: RangePath, axis: ShiftAxis): Span[] {
  const [first, last] = spanOf(inserted, axis);
  if (axis === ShiftAxis.X || first === 0) return [];
  const worksheet = context.worksheet(inserted[0]);
  const { sheetData } = worksheet;
  const headers = new Set<number>();
  sheetData.walk(rangeOf(withSpan(inserted, axis, [first - 1, first - 1])), (row, col) => {
    if (sheetData.kindAt(row, col) === CellKind.SharedString) headers.add(col);
  });
  const lists: Span[] = [];
  sheetData.walkFormulas((row, col) => {
    if (!headers.has(col) || row <= last + 1) return;
    lists.push(...summedLines(worksheet, row, col, row - 1).filter(([start]) => start === last + 1));
  });
  return lists;
}
