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
import { summedLines } from "../areas/totalLines.ts";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { type ResizedList, resizeLists } from "../following/resizeLists.ts";
import { hasHeader } from "../regions/hasHeader.ts";
import { resizedTablesAt } from "../tables/extendTables.ts";

/**
 * Comes after blank cells have been inserted. Where they lie between a list and the total right behind it, or between
 * its header and its first row, they belong to the list, so what reads all of it reads them too. A table says by itself
 * which rows it has.
 */
export function takeIntoTotals(context: InstructionContext, inserted: RangePath, axis: ShiftAxis): void {
  const [first, last] = spanOf(inserted, axis);
  const lists = [
    ...listsBefore(context, inserted, axis).map((list): ResizedList => [list, [list[0], last]]),
    ...listsBelowHeader(context, inserted, axis).map((list): ResizedList => [list, [first, list[1]]]),
    ...(axis === ShiftAxis.Y ? resizedTablesAt(context.model, inserted) : []),
  ];
  if (lists.length) resizeLists(context, inserted, axis, lists);
}

/** The lists that end where the cells begin, and have their total behind these. */
function listsBefore(context: InstructionContext, inserted: RangePath, axis: ShiftAxis): Span[] {
  const [first, last] = spanOf(inserted, axis);
  if (first < 2 || last >= lastRowOrColumn(axis)) return [];
  const worksheet = context.worksheet(inserted[0]);
  const lists: Span[] = [];
  worksheet.sheetData.walk(rangeOf(withSpan(inserted, axis, [last + 1, last + 1])), (row, col) => {
    lists.push(...summedLines(worksheet, row, col, first - 1, axis));
  });
  return lists;
}

/**
 * The lists that begin behind the cells, and have a header before these: the row there has data, but no value of a
 * list. A column is more likely to be another heading.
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
      headed.set(col, containsCell(above, first - 1, col) && !isOfList(context, inserted[0], first - 1, col));
    return headed.get(col);
  };
  const lists: Span[] = [];
  sheetData.walkFormulas((row, col) => {
    if (row <= last + 1 || !isHeaded(col)) return;
    lists.push(...summedLines(worksheet, row, col, row - 1).filter(([start]) => start === last + 1));
  });
  return lists;
}

/** Whether a cell has a value that isn't the total of those above it, and doesn't head those below. */
function isOfList({ model }: InstructionContext, sheet: number, row: number, col: number): boolean {
  const worksheet = model.worksheet[sheet]!;
  const { sheetData } = worksheet;
  if (sheetData.formulaAt(row, col)) return !summedLines(worksheet, row, col, row - 1).length;
  if (sheetData.kindAt(row, col) !== CellKind.Number) return false;
  const [, left, , right] = sheetData.usedArea!;
  return !hasHeader(model, sheet, [row, left, row + 1, right]);
}
