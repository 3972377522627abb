import { limitRangeToGrid, type RangePath, rangeOf, type Span } from "@zorvy/ranges";
import { columnRecordAt, inheritedStyleAt } from "@zorvy/workbook";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { appendSpan } from "../lines/spans.ts";
import { coversMostOfLines, restyleRange } from "./updateStyles.ts";

/**
 * Applies a new style to whole columns, or else to whole rows, before cells with new styles are created. This saves up
 * to a million equal cells in each. The style must be the same in the middle and in the last cell. Returns whether any
 * were changed, so that cells with another style need their own.
 */
export function styleWholeLines(
  context: InstructionContext,
  path: RangePath,
  rows: readonly Span[],
  styleFor: (row: number, col: number) => number,
): boolean {
  const [sheet] = path;
  const [top, left, bottom, right] = limitRangeToGrid(rangeOf(path));
  const { isTall, isWide } = coversMostOfLines([top, left, bottom, right]);
  if ((!isTall && !isWide) || !rows.length) return false;
  const worksheet = context.worksheet(sheet);
  const linesByStyle = new Map<number, Span[]>();
  const plan = (line: number, [middle, last]: [number, number], shown: number) => {
    if (middle !== last || last === shown) return;
    appendSpan(linesByStyle.get(last) ?? linesByStyle.set(last, []).get(last)!, line);
  };
  if (isTall) {
    const [from, to] = rows[rows.length >> 1]!;
    const [middle, last] = [(from + to) >> 1, rows.at(-1)![1]];
    for (let col = left; col <= right; col++)
      plan(col, [styleFor(middle, col), styleFor(last, col)], columnRecordAt(worksheet, col)?.style ?? 0);
  } else {
    const middle = (left + right) >> 1;
    for (const [first, last] of rows) {
      for (let row = first; row <= last; row++)
        plan(row, [styleFor(row, middle), styleFor(row, right)], inheritedStyleAt(worksheet, row, right));
    }
  }
  for (const [style, lines] of linesByStyle) {
    if (!isTall) restyleRange(context, [sheet, top, left, bottom, right], () => style, lines);
    else for (const [first, last] of lines) restyleRange(context, [sheet, top, first, bottom, last], () => style, rows);
  }
  return linesByStyle.size > 0;
}
