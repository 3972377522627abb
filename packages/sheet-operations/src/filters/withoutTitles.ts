import type { Range } from "@zorvy/ranges";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { filledColumns, hasHeader } from "./hasHeader.ts";

/** So many titles a list may have. More rows with a single cell are rather data with gaps. */
const MOST_TITLES = 3;

/**
 * A list without the titles above its header, which stand alone in their rows. Without a sure header nothing is a
 * title.
 */
export function withoutTitles(model: SpreadsheetModel, sheet: number, range: Range): Range {
  const [top, left, bottom, right] = range;
  const columnsAt = (row: number) => filledColumns(model, sheet, [row, left, row, right]);
  const titles: number[] = [];
  while (titles.length < MOST_TITLES) {
    const columns = columnsAt(top + titles.length);
    if (columns.length !== 1) break;
    titles.push(...columns);
  }
  const header = top + titles.length;
  // The corner above the names of the rows may be blank.
  const headed = new Set([left, ...columnsAt(header)]);
  const isList =
    headed.size > 1 &&
    [...titles, ...columnsAt(header + 1)].every((col) => headed.has(col)) &&
    hasHeader(model, sheet, [header, left, bottom, right]);
  return isList ? [header, left, bottom, right] : range;
}
