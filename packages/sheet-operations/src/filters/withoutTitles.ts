import type { Range } from "@zorvy/ranges";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { filledColumns, hasHeader } from "./hasHeader.ts";

/** So many rows of titles a list may have. More of them are rather data with gaps. */
const MOST_TITLES = 3;

/**
 * A list without the titles above its header. These fill fewer columns than the row below them: a title alone in its
 * row, a note with its value, or a heading of several columns. Without a sure header nothing is a title.
 */
export function withoutTitles(model: SpreadsheetModel, sheet: number, range: Range): Range {
  const [top, left, bottom, right] = range;
  const columnsAt = (row: number) => filledColumns(model, sheet, [row, left, row, right]);
  const titled: number[] = [];
  for (let row = top; row <= Math.min(top + MOST_TITLES, bottom); row++) {
    const columns = columnsAt(row);
    // The corner above the names of the rows may be blank.
    const headed = new Set([left, ...columns]);
    if (headed.size > 1 && columnsAt(row + 1).every((col) => headed.has(col))) {
      const list: Range = [row, left, bottom, right];
      return titled.every((col) => headed.has(col)) && hasHeader(model, sheet, list) ? list : range;
    }
    titled.push(...columns);
  }
  return range;
}
