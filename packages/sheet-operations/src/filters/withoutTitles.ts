import type { Range } from "@zorvy/ranges";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { storedTextAt } from "../values/storedTextAt.ts";
import { filledCells, hasHeader } from "./hasHeader.ts";

/** So many rows of titles a list may have. More of them are rather data with gaps. */
const MOST_TITLES = 3;

/**
 * A list without the titles above its header. These fill fewer columns than the row below them: a title alone in its
 * row, a note with its value, or a heading of several columns. One column may have no name, as when it was typed beside
 * the list. Without a sure header nothing is a title. Forms number their columns below the headings, which are titles
 * then.
 */
export function withoutTitles(model: SpreadsheetModel, sheet: number, range: Range): Range {
  const [top, left, bottom, right] = range;
  const columnsAt = (row: number) => filledCells(model, sheet, [row, left, row, right]).map(([, , col]) => col);
  const textAt = (row: number, col: number) => storedTextAt(model, [sheet, row, col]);
  for (let row = top + 1; row <= Math.min(top + MOST_TITLES, bottom); row++) {
    const columns = columnsAt(row);
    const countsUp = columns.length > 2 && columns.every((col, at) => textAt(row, col) === `${at + 1}`);
    // Amounts may count up by chance, but no names.
    if (countsUp && columns.some((col) => Number.isNaN(Number(textAt(row + 1, col)))))
      return [row, left, bottom, right];
  }
  // The corner above the names of the rows may be blank, and headings may reach down over several rows.
  const named = new Set([left]);
  for (let row = top; row <= Math.min(top + MOST_TITLES, bottom); row++) {
    const columns = columnsAt(row);
    for (const col of columns) named.add(col);
    const nameless = columnsAt(row + 1).filter((col) => !named.has(col)).length;
    if (columns.length < 2 || nameless > 1) continue;
    const list: Range = [row, left, bottom, right];
    if (hasHeader(model, sheet, list)) return list;
    if (!nameless) break;
  }
  return range;
}
